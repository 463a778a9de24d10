#include "editor/blocks/block_files.h"

#include "core/files/file_prompts.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "document/document_registry.h"
#include "document/editing/insert_document.h"
#include "document/files/backup_copies.h"
#include "document/files/change_log.h"
#include "document/files/named_recordings.h"
#include "document/files/open_transcript.h"
#include "document/files/present_version.h"
#include "document/files/reading_transcript.h"
#include "document/files/saving.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "document/model/stroke_order.h"
#include "document/pages/pagination.h"
#include "editor/blocks/block_copy.h"
#include "editor/blocks/inserted_transcript.h"
#include "editor/blocks/marking.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/document.h"
#include "translation/blocks/redacted_replacement.h"
#include "translation/session/later_version.h"

namespace quorvex {

namespace {

namespace fs = std::filesystem;

bool Refuse(std::string_view reason) {
  Prompts::Get().ShowText(std::string(reason) + "|00|", Buttons::kOk);
  return false;
}

bool Exists(const fs::path& file) {
  std::error_code error;
  return fs::exists(file, error);
}

/// Replaces the file whole, or leaves it as it was.
bool WriteTranscript(const CEngDoc& document, const fs::path& file) {
  const Result written = SavingJob(TakeSnapshot(document)).WriteTo(file).file;
  if (!written) {
    ShowExceptionMessage("Save error: ", written);
    return false;
  }
  // The change log belongs to the file's earlier content.
  ChangeLog log(ChangeLog::PathFor(file));
  if (log.Exists()) log.SetAside();
  return true;
}

/// Appends the block to a transcript that is open. If that can't be saved, the block is taken out
/// again.
bool AppendToOpen(const CEngDoc& block, CEngDoc& target, bool has_other_sound) {
  if (target.IsRealtimeAttached()) {
    ShowAlert(str::kBeingTranslated);
    return false;
  }
  CDocHandle end(target);
  end.MoveToDocumentEnd();
  CUndo step(end);
  {
    const auto recording = step.Record();
    AppendTranscript(block, target, has_other_sound);
  }
  Saving& saving = target.Get<Saving>();
  const bool saved = saving.Finish(false) && !saving.IsUnsaved();
  if (!saved) step.Undo();
  target.UpdateAllViews(UpdateHint::kLayout);
  return saved;
}

bool AppendToFile(const CEngDoc& block, const fs::path& file) {
  if (const auto open = DocumentRegistry::Get().transcripts.FindOpen(file)) {
    return AppendToOpen(block, *open, HasOtherSound(block, *open));
  }
  CEngDoc target;
  if (!OnOpenDocument(target, file)) return false;
  if (target.IsSavingDisabled()) return false;
  AddLastWords(target);
  AppendTranscript(block, target, HasOtherSound(block, target));
  NumberSave(target);
  return WriteTranscript(target, target.GetPath());
}

/// Whether a transcript was written on a machine. Somebody may have spoken all the time, in a
/// single paragraph.
bool IsTestimony(CEngDoc& source) {
  return source.GetUserData(kOthersRecording).empty() && CountWrittenStrokes(source) > 0;
}

bool HasSameName(const fs::path& a, const fs::path& b) {
  return ToUpperCase(PathText(a.stem())) == ToUpperCase(PathText(b.stem()));
}

const CParagraph* FindFirstOnPage(const CEngDoc& document, const CParagraph& from) {
  const CParagraph* at = &from;
  while (at && !CountsOnPage(document, *at)) at = at->Next();
  return at;
}

/// Whether a volume begins there, or pages that are numbered anew. A mere page break begins another
/// matter of the day.
bool BeginsVolume(const CEngDoc& document, const CParagraph& first) {
  const CParagraph* above = first.Previous();
  while (above && !CountsOnPage(document, *above)) {
    if (above->GetFormat() == kNewVolumeNumber || SetsPageNumber(*above)) return true;
    above = above->Previous();
  }
  return false;
}

/// A volume that gets a file of its own keeps its number there, and that of its first page.
void KeepNumbersOfVolume(const TextBlock& block, CEngDoc& volume) {
  CEngDoc& source = block.start().GetDocument();
  const CParagraph* first = FindFirstOnPage(source, block.FindFirstTaken());
  const CParagraph* copied = FindFirstOnPage(volume, volume.GetFirstParagraph());
  if (!block.TakesFirstLabel() || !first || !copied || !BeginsVolume(source, *first)) return;
  const PagePosition was = source.pagination().GetFirstLine(*first);
  const PagePosition is = volume.pagination().GetFirstLine(*copied);
  CDocHandle top(volume);
  if (is.page != was.page) InsertPrintCommand(top, kNewPageNumber, was.page);
  if (is.volume != was.volume) InsertPrintCommand(top, kNewVolumeNumber, was.volume);
}

}  // namespace

bool WriteBlock(EditSession& edit, const fs::path& file, bool ask) {
  if (edit.block.IsEmpty()) return false;
  if (HasSameName(file, edit.document().GetPath())) {
    return Refuse("A block can't go into a file that has the name of its own transcript.");
  }
  const ExistingFile existing =
      ask ? AskAboutExisting(file, GetPresentVersion(file)) : ExistingFile::kAppend;
  if (existing == ExistingFile::kCancel) return false;
  TextBlock matter = edit.block;
  matter.TakeMatter(true);
  const std::unique_ptr<CEngDoc> block = MakeTranscriptOf(matter);
  edit.marking = false;  // whoever marks the next passage doesn't lengthen this one
  if (existing == ExistingFile::kAppend && Exists(file)) return AppendToFile(*block, file);
  if (DocumentRegistry::Get().transcripts.FindOpen(file) || FileLock::TryLock(file).IsBusy()) {
    return Refuse(PathText(file) + " is open. Close it first, or append the block to it.");
  }
  if (!MayReplaceRedacted(file, block.get())) return false;
  KeepNumbersOfVolume(matter, *block);
  // The earlier version is kept as a backup, where the command "Revert" finds it.
  const Result kept = KeepPresentVersion(GetUserSet().ResolveFolder("BACKUP"), file);
  ShowExceptionMessage("", kept);
  block->SetPath(file);
  ForgetReplacedVersions(*block);
  return kept && WriteTranscript(*block, file);
}

bool SeparateBlock(EditSession& edit, const fs::path& file) {
  if (!WriteBlock(edit, file, true)) return false;
  edit.block.TakeMatter(true);
  return DeleteBlock(edit);
}

void ReadBlock(EditSession& edit, const fs::path& file) {
  // The file is opened before the text changes, since that may ask the user something.
  std::shared_ptr<CEngDoc> source;
  if (Exists(file)) {
    source = OpenForReading(file);
    if (!source) return;
    if (source.get() != &edit.document() && source->IsRealtimeAttached()) {
      ShowAlert(str::kBeingTranslated);
      CloseAfterReading(source);
      return;
    }
  }
  InsertTranscript(edit, source.get(), [&](CDocHandle& at, InsertOptions options) {
    options.has_other_sound = source && HasOtherSound(*source, edit.document());
    options.whole_paragraphs = source && at.IsAtParagraphEnd() && IsTestimony(*source);
    return InsertDocument(at, file, options, source);
  });
  CloseAfterReading(source);
}

}  // namespace quorvex
