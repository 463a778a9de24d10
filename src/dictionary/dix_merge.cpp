#include "dictionary/dix_merge.h"

#include "core/prompts.h"
#include "dictionary/editing/ai_items.h"
#include "dictionary/replaced_text.h"
#include "dictionary/undo_group.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

constexpr int kCaption = 32802;

/// The text of an entry that a damaged older file no longer has. One's own is better.
constexpr std::string_view kLostText = "!Err!";

constexpr std::size_t kItemBytes = 3;
/// Says that a conflict takes no more AI data.
constexpr std::string_view kClosedItem(
    "\x00\x00"
    "0",
    kItemBytes);

std::string CombineAIData(std::string_view stored, std::string_view added) {
  std::string combined(stored.substr(0, stored.size() - stored.size() % kItemBytes));
  for (std::size_t i = 0; i < combined.size(); i += kItemBytes) {
    if (std::string_view(combined).substr(i, kItemBytes) == kClosedItem) return combined;
  }
  for (std::size_t i = 0; i + kItemBytes <= added.size(); i += kItemBytes) {
    const std::string_view item = added.substr(i, kItemBytes);
    if (combined.find(item) == combined.npos) combined += item;
  }
  return combined;
}

/// Conflicts need no question: both sides know the same steno to be ambiguous.
void StoreConflict(CDixDoc& into, DixEntry entry) {
  DixEntry stored = entry;
  if (into.Lookup(stored) && !stored.text.empty()) {
    // The two may have their alternatives in another order.
    const std::string learned = FollowAlternatives(stored.AIData(), stored.text, entry.text);
    entry.SetAIData(CombineAIData(learned, entry.AIData()));
    if (!stored.Comment().empty()) entry.SetComment(stored.Comment());
    if (entry.text == stored.text) {
      if (entry.remarks == stored.remarks) return;
      entry.use_count = stored.use_count;
    }
  }
  into.StoreEntry(std::move(entry), DixEntryStore::kForUndo);
}

}  // namespace

Findings MergeDictionary(CDixDoc& into, CDixDoc& from) {
  Findings replaced;
  if (&into == &from) return replaced;
  // Both at once, so that two merges in opposite directions can't wait for each other.
  const std::scoped_lock held(into.store().mutex(), from.store().mutex());
  const UndoGroup group(into);
  const CDixDoc::Batch batch(into);
  into.store().MarkAllIndexesStale();

  const int count = from.GetIndex().GetCount();
  const auto progress = StartProgress(kCaption, str::kImporting);
  progress->SetRange(0, count);
  int answer = CDixDoc::kOverwrite;
  for (int i = 0; i < count && answer != CDixDoc::kCancelled && progress->Advance(i); ++i) {
    DixEntry entry;
    from.GetIndex().GetEntryAt(i, entry);
    if (entry.text == kLostText) continue;
    const ReplacedText text(into, entry);
    if (entry.IsConflict()) {
      StoreConflict(into, std::move(entry));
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

}  // namespace quorvex
