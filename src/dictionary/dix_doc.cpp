#include "dictionary/dix_doc.h"

#include <algorithm>

#include "core/prompts.h"
#include "core/text/strings.h"
#include "dictionary/editing/ai_items.h"
#include "dictionary/undo_group.h"
#include "string_ids/dictionary.h"

namespace quorvex {
namespace {

/// Asks what to do with a new entry whose steno has another text already.
int AskAboutConflict(const DixEntry& stored, const DixEntry& entry, bool in_batch) {
  if (!in_batch) return ShowAlert(str::kStenoAlreadyDefined, Buttons::kOwnLabels, stored.text);
  const int answer = ShowAlert(
      str::kBatchEntryAlreadyDefined, Buttons::kOwnLabels,
      DixEntryStenoText(stored) + " = " + stored.text + " (New entry: " + entry.text + ")");
  constexpr int kStopAsking = 3;
  if (answer != kStopAsking) return answer;
  switch (ShowAlert(str::kRemainingMatchingEntries, Buttons::kOwnLabels)) {
    case 0:
      return CDixDoc::kOverwriteRest;
    case 1:
      return CDixDoc::kKeepRest;
    default:
      return CDixDoc::kCancelled;
  }
}

/// Gives a new entry what the dictionary knows about its outline: the comment, unless somebody has
/// just typed another, and what it has learned of a conflict.
void KeepWhatIsKnown(const DixEntry& stored, DixEntry& entry, bool is_single) {
  const bool is_typed = is_single && !entry.Comment().empty();
  if (!is_typed && !stored.Comment().empty()) entry.SetComment(stored.Comment());
  const std::string learned = FollowAlternatives(stored.AIData(), stored.text, entry.text);
  entry.SetAIData(CombineAIItems(learned, entry.AIData()));
}

}  // namespace

CDixDoc::CDixDoc(std::shared_ptr<const DixOptions> options) { SetOptions(std::move(options)); }

CDixDoc::~CDixDoc() = default;

void CDixDoc::SetOptions(std::shared_ptr<const DixOptions> options) {
  const Guard held = Lock();
  options_ = options ? std::move(options) : std::make_shared<DixOptions>();
}

void CDixDoc::AddObserver(DixObserver& observer) {
  const Guard held = Lock();
  observers_.push_back(&observer);
}

void CDixDoc::RemoveObserver(DixObserver& observer) {
  const Guard held = Lock();
  std::erase(observers_, &observer);
}

void CDixDoc::UpdateAllViews() {
  const Guard held = Lock();
  const std::vector<DixObserver*> observers = observers_;
  for (DixObserver* observer : observers) {
    // An observer may have removed another one meanwhile, as when a window closes a second one.
    if (std::ranges::find(observers_, observer) != observers_.end()) {
      observer->OnDictionaryChanged();
    }
  }
}

void CDixDoc::EntriesChanged() {
  if (batches_ == 0) UpdateAllViews();
}

void CDixDoc::SetNoWrite(bool on) {
  const Guard held = Lock();
  no_write_ = on;
}

bool CDixDoc::IsNoWrite() const {
  const Guard held = Lock();
  return no_write_;
}

void CDixDoc::SetBackupFolder(std::filesystem::path folder) {
  const Guard held = Lock();
  backup_folder_ = std::move(folder);
}

DixSortIndex& CDixDoc::GetTextIndex() {
  const Guard held = Lock();
  if (!text_index_) {
    text_index_ = &store_.CreateIndex();
    DixSort by_text;
    by_text.kind = DixSortKind::kText;
    text_index_->SetSort(by_text);
  }
  return *text_index_;
}

void CDixDoc::StoreEntry(DixEntry entry, unsigned flags) {
  const Guard held = Lock();
  if (!loaded_) return;
  const UndoGroup group(*this);
  if (store_.AddEntry(entry, flags) == DixResult::kKeyExists) {
    ReplaceEntry(entry, entry);
  } else {
    EntriesChanged();
  }
}

bool CDixDoc::ReplaceEntry(const DixEntry& old_entry, DixEntry new_entry) {
  const Guard held = Lock();
  if (!loaded_) return false;
  const UndoGroup group(*this);
  const DixResult result = store_.ReplaceEntry(old_entry, new_entry, DixEntryStore::kForUndo);
  if (result == DixResult::kKeyExists) return false;
  if (result == DixResult::kNoSuchEntry) {
    // The old entry has been deleted meanwhile, but the new one is wanted all the same.
    StoreEntry(std::move(new_entry), kNewEntry);
    return true;
  }
  EntriesChanged();
  return true;
}

void CDixDoc::DeleteEntry(const DixEntry& entry) {
  const Guard held = Lock();
  if (!loaded_) return;
  const UndoGroup group(*this);
  if (store_.DeleteEntry(entry, DixEntryStore::kForUndo) == DixResult::kNoSuchEntry) {
    file_->Add(false, entry);  // for another program that may have the entry
  }
  EntriesChanged();
}

void CDixDoc::AddTextKeyEntry(std::string_view key_text, std::string_view text) {
  DixEntry entry;
  entry.SetTextKey(true);
  entry.key = key_text;
  entry.text = text;
  StoreEntry(std::move(entry), kNewEntry);
}

int CDixDoc::AddEntryWithPrompt(DixEntry entry, int answer, bool* is_stored) {
  const Guard held = Lock();
  if (is_stored) *is_stored = loaded_;
  const bool is_single = answer == kSingle;
  DixEntry stored = entry;
  if (!store_.FindExact(stored) || stored.text.empty()) {
    // An entry from another dictionary keeps the date that it has there.
    const bool has_date = !is_single && entry.created != 0;
    StoreEntry(std::move(entry), has_date ? DixEntryStore::kForUndo : kNewEntry);
    return is_single && options_->make_conflicts ? kOverwrite : answer;
  }
  if (stored.text == entry.text) {
    KeepWhatIsKnown(stored, entry, is_single);
    if (entry.remarks != stored.remarks) {
      DixEntry known = stored;
      known.remarks = entry.remarks;
      ReplaceEntry(stored, std::move(known));
    }
    return answer;
  }

  const bool asks = options_->make_conflicts && answer != kOverwriteRest && answer != kKeepRest;
  if (asks) answer = AskAboutConflict(stored, entry, !is_single);
  if (asks && answer == kMakeConflict) {
    std::string both = '\\' + stored.text + '\\' + entry.text;
    ReplaceAll(both, "\\\\", "\\");
    entry.SetAIData(FollowAlternatives(entry.AIData(), entry.text, both));
    entry.text = std::move(both);
  }
  if (entry.IsConflict()) KeepWhatIsKnown(stored, entry, is_single);
  const bool is_kept = options_->make_conflicts && answer != kOverwrite &&
                       answer != kMakeConflict && answer != kOverwriteRest;
  if (!is_kept) {
    ReplaceEntry(stored, std::move(entry));
  } else if (is_stored) {
    *is_stored = false;
  }
  return answer;
}

void CDixDoc::BeginStep() {
  const Guard held = Lock();
  store_.MarkUndoBoundary();
  if (file_) file_->journal().BeginStep();
}

void CDixDoc::Undo() {
  const Guard held = Lock();
  if (!store_.CanUndo()) return;
  store_.MarkRedoBoundary();
  TakeBackGroup(&DixEntryStore::Undo);
}

void CDixDoc::Redo() {
  const Guard held = Lock();
  if (!store_.CanRedo()) return;
  store_.MarkUndoBoundary();
  TakeBackGroup(&DixEntryStore::Redo);
  store_.MarkUndoBoundary();
}

void CDixDoc::TakeBackGroup(DixResult (DixEntryStore::*step)()) {
  {
    const Batch batch(*this);
    if (file_) file_->journal().BeginStep();
    // Commands that changed nothing have left empty groups, which are skipped.
    DixResult result = (store_.*step)();
    while (result == DixResult::kUndoGroupEnd || result == DixResult::kRedoGroupEnd) {
      result = (store_.*step)();
    }
    for (std::size_t changes = 1; result == DixResult::kDone; ++changes) {
      if (changes == kFewChanges) store_.MarkAllIndexesStale();
      result = (store_.*step)();
    }
  }
  EntriesChanged();
}

CDixDoc::Batch::Batch(CDixDoc& dictionary) : dictionary_(dictionary), guard_(dictionary.Lock()) {
  ++dictionary_.batches_;
  if (dictionary_.file_) dictionary_.file_->journal().Hold();
}

CDixDoc::Batch::~Batch() {
  --dictionary_.batches_;
  if (dictionary_.file_) dictionary_.file_->journal().Release();
}

}  // namespace quorvex
