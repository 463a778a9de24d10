#include "dictionary/editing/entry_edits.h"

#include "core/prompts.h"
#include "dictionary/list/dix_list.h"
#include "string_ids/dictionary.h"

namespace quorvex {

bool HaveSameKey(const DixEntry& a, const DixEntry& b) {
  return a.key == b.key && a.KeyFlags() == b.KeyFlags();
}

int ChangeEntry(CDixDoc& dictionary, const DixEntry& old_entry, const DixEntry& changed,
                int answer) {
  if (HaveSameKey(old_entry, changed)) {
    dictionary.ReplaceEntry(old_entry, changed);
    return answer;
  }
  bool is_stored = false;
  answer = dictionary.AddEntryWithPrompt(changed, answer, &is_stored);
  if (is_stored) dictionary.DeleteEntry(old_entry);
  return answer;
}

void DeleteEntries(CDixDoc& dictionary, const std::vector<DixEntry>& entries) {
  {
    const CDixDoc::Batch batch(dictionary);
    if (entries.size() > CDixDoc::kFewChanges) dictionary.store().MarkAllIndexesStale();
    for (const DixEntry& entry : entries) {
      dictionary.store().DeleteEntry(entry, DixEntryStore::kForUndo);
    }
  }
  dictionary.UpdateAllViews();
}

void DeleteMarkedEntries(DixList& list) {
  const bool is_plain = list.CountMarked() == 1 && list.IsMarked(list.CurrentRow());
  if (list.CountMarked() > 0 && !is_plain &&
      ShowAlert(str::kDeleteMarkedEntries, Buttons::kYesNo) != Answer::kYes) {
    return;
  }
  const std::vector<int> rows = list.MarkedRows();
  if (rows.empty()) return;
  const UndoGroup group(list.dictionary());
  DeleteEntries(list.dictionary(), list.MarkedEntries());
  list.DeselectAll();
  list.SelectRow(rows.front());
  list.NoteEditPoint();
}

}  // namespace quorvex
