#include "dictionary/dix_merge.h"

#include <algorithm>

#include "command_ids.h"
#include "core/prompts.h"
#include "dictionary/replaced_text.h"
#include "dictionary/undo_group.h"
#include "string_ids/core.h"

namespace quorvex {

Findings MergeDictionary(CDixDoc& into, CDixDoc& from) {
  Findings replaced;
  if (&into == &from) return replaced;
  // Both are locked in one step, so that two merges in opposite directions can't wait for each
  // other.
  const std::scoped_lock held(into.store().mutex(), from.store().mutex());
  const UndoGroup group(into);
  const CDixDoc::Batch batch(into);
  into.store().MarkAllIndexesStale();

  const int count = from.GetIndex().GetCount();
  const auto progress = StartProgress(cmd::kOpenDictionary, str::kImporting);
  progress->SetRange(0, count);
  int answer = CDixDoc::kOverwrite;
  for (int i = 0; i < count && answer != CDixDoc::kCancelled && progress->Advance(i); ++i) {
    DixEntry entry;
    from.GetIndex().GetEntryAt(i, entry);
    if (entry.text == kLostText) continue;
    const ReplacedText text(into, entry);
    if (entry.IsConflict()) {
      // A conflict replaces the entry with the same steno without a question.
      into.AddEntryWithPrompt(std::move(entry), CDixDoc::kOverwriteRest);
    } else {
      answer = into.AddEntryWithPrompt(std::move(entry), answer);
    }
    text.AddTo(replaced);
  }
  return replaced;
}

Findings MergeDictionary(CDixDoc& into, const std::filesystem::path& file, DixRegistry& registry) {
  DixRegistry::Lease from = registry.Open(file);
  if (!from) return {};
  const Findings replaced = MergeDictionary(into, *from);
  registry.Close(from);
  return replaced;
}

Findings AddLaterEntries(CDixDoc& into, const CDixDoc& from) {
  const std::vector<DixEntry> entries = from.store().Snapshot();
  Findings replaced;
  const UndoGroup group(into);
  const CDixDoc::Batch batch(into);
  for (const DixEntry& entry : entries) {
    DixEntry known = entry;
    if (into.store().FindExact(known)) {
      const bool is_later =
          std::max(entry.created, entry.modified) > std::max(known.created, known.modified);
      if (known.text != entry.text) {
        AddReplacedText(is_later ? known : entry, is_later ? entry : known, replaced);
      }
      if (!is_later) continue;
      into.DeleteEntry(known);
    }
    into.StoreEntry(entry, DixEntryStore::kForUndo);
  }
  return replaced;
}

}  // namespace quorvex
