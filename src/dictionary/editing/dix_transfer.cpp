#include "dictionary/editing/dix_transfer.h"

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "dictionary/editing/entry_edits.h"
#include "dictionary/list/dix_list.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

/// Adds entries and returns those that the target really holds afterwards.
std::vector<DixEntry> AddEntries(CDixDoc& target, std::vector<DixEntry> entries) {
  const UndoGroup group(target);
  const CDixDoc::Batch batch(target);
  if (entries.size() > CDixDoc::kFewChanges) target.store().MarkAllIndexesStale();
  const auto progress = StartProgress(cmd::kCopy, str::kWriting);
  progress->SetRange(0, std::ssize(entries));

  std::vector<DixEntry> stored;
  int answer = CDixDoc::kOverwrite;
  std::int64_t done = 0;
  for (DixEntry& entry : entries) {
    if (answer == CDixDoc::kCancelled || !progress->Advance(done++)) break;
    bool is_stored = false;
    answer = target.AddEntryWithPrompt(entry, answer, &is_stored);
    if (is_stored) stored.push_back(std::move(entry));
  }
  return stored;
}

/// Writes the clipboard's new content. What was there stays when the new file can't be written.
Result FillClipboard(const std::vector<DixEntry>& entries) {
  const std::filesystem::path next = ClipboardDictionary().replace_extension("new");
  DeleteFileForced(next);
  if (Result written = DixFile::SaveCopy(next, entries); !written) return written;
  std::error_code error;
  std::filesystem::rename(next, ClipboardDictionary(), error);
  return error ? FailureAt(ClipboardDictionary(), "written", error.value()) : Result::Ok();
}

void FinishTransfer(DixList& list, const std::vector<DixEntry>& arrived, Transfer transfer) {
  int row = list.CurrentRow();
  if (transfer == Transfer::kMove) {
    if (const std::vector<int> marked = list.MarkedRows(); !marked.empty()) row = marked.front();
    const UndoGroup group(list.dictionary());
    DeleteEntries(list.dictionary(), arrived);
  }
  list.DeselectAll();
  list.SelectRow(row);
}

}  // namespace

bool RefuseOwnFile(const CDixDoc& dictionary, const std::filesystem::path& file) {
  std::error_code error;
  if (!std::filesystem::equivalent(dictionary.GetPathName(), file, error)) return false;
  ShowAlert(str::kReadIntoItself);
  return true;
}

void WriteSelection(DixList& list, const std::filesystem::path& file, Transfer transfer,
                    DixRegistry& registry) {
  if (list.CountMarked() == 0 || RefuseOwnFile(list.dictionary(), file)) return;
  DixRegistry::Lease target = registry.Open(file);
  if (!target) return;
  const std::vector<DixEntry> stored = AddEntries(*target, list.MarkedEntries());
  target->UpdateAllViews();
  if (transfer == Transfer::kCopy || target->SaveDictionary()) {
    FinishTransfer(list, stored, transfer);
  }
  registry.Close(target);
}

std::filesystem::path ClipboardDictionary() { return GetTempEnvironmentFolder() / "$clipbrd.dix"; }

void WriteSelectionToClipboard(DixList& list, Transfer transfer) {
  const std::vector<DixEntry> entries = list.MarkedEntries();
  if (entries.empty()) return;
  const Result written = FillClipboard(entries);
  ShowExceptionMessage("", written);
  if (written) FinishTransfer(list, entries, transfer);
}

void UnmergeDictionary(CDixDoc& dictionary, const std::filesystem::path& file,
                       DixRegistry& registry) {
  if (RefuseOwnFile(dictionary, file)) return;
  DixRegistry::Lease other = registry.Open(file);
  if (!other) return;
  std::vector<DixEntry> entries = other->store().Snapshot();
  registry.Close(other);
  std::erase_if(entries,
                [&dictionary](DixEntry entry) { return !dictionary.store().FindExact(entry); });
  const int own = dictionary.store().main_index().GetCount();
  const std::string share = IntToString(std::ssize(entries)) + " of " + IntToString(own);
  if (ShowAlert(str::kRemoveByUnmerging, Buttons::kYesNoSafe, share) != Answer::kYes) return;
  {
    const UndoGroup group(dictionary);
    const CDixDoc::Batch batch(dictionary);
    dictionary.store().MarkAllIndexesStale();
    const auto progress = StartProgress(cmd::kUnglobal, str::kUnmerging);
    progress->SetRange(0, std::ssize(entries));
    std::int64_t done = 0;
    for (const DixEntry& entry : entries) {
      if (!progress->Advance(done++)) break;
      dictionary.store().DeleteEntry(entry, DixEntryStore::kForUndo);
    }
  }
  dictionary.UpdateAllViews();
}

}  // namespace quorvex
