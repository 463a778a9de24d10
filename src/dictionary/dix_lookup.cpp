#include "core/steno/steno.h"
#include "dictionary/dix_doc.h"

namespace quorvex {
namespace {

constexpr int kMostRedirections = 10;

/// An entry that has only the key named by the redirection, to look it up with.
DixEntry TargetOf(const DixEntry& entry) {
  DixEntry target;
  target.SetLayout(entry.GetLayout());
  target.key = StenoTextToKeys(entry.GetRedirectTarget(), entry.GetLayout());
  return target;
}

}  // namespace

bool CDixDoc::Lookup(DixEntry& entry, unsigned flags, bool* composed) {
  const Guard held = Lock();
  if (composed) *composed = false;
  if (store_.FindExact(entry)) return flags == 0 || FollowRedirections(entry, flags);
  if (!(flags & kCompose)) {
    entry.text.clear();
    return false;
  }
  std::size_t best_length = 0;
  bool longer = false;
  const bool made = ComposeFromParts(entry, best_length, longer, false);
  if (composed) *composed = made;
  return true;
}

bool CDixDoc::FollowRedirections(DixEntry& entry, unsigned flags) {
  DixEntry current = entry;
  for (int i = 0; i < kMostRedirections && current.IsRedirect(); ++i) {
    DixEntry target = TargetOf(current);
    if (!store_.FindExact(target)) return false;
    // Text behind the closing brace replaces the target's own text.
    if (std::string tail = current.GetRedirectTail(); !tail.empty()) target.text = std::move(tail);
    if (flags & kCopyText) {
      entry.text = target.text;
      entry.remarks = target.remarks;
    }
    if (flags & kCopyKey) entry.key = target.key;
    current = std::move(target);
  }
  return true;
}

int CDixDoc::LookupPrefix(DixEntry& entry, bool& longer, bool follow_redirections, bool count_use,
                          bool& composed) {
  const Guard held = Lock();
  entry.text.clear();
  if (!loaded_) return 0;
  const DixEntryStore::PrefixMatch match = store_.FindByKeyPrefix(entry, count_use);
  std::size_t length = match.key_bytes;
  longer = match.longer;
  if (follow_redirections) TakeTextOfTarget(entry, count_use);
  composed = !longer && ComposeFromParts(entry, length, longer, true);
  return static_cast<int>(length / kKeyBytes);
}

/// Follows redirections, and takes only text and AI data from the target. When the target is
/// missing, the text becomes empty and the strokes count as untranslated.
void CDixDoc::TakeTextOfTarget(DixEntry& entry, bool count_use) {
  for (int i = 0; i < kMostRedirections && entry.IsRedirect(); ++i) {
    DixEntry target = TargetOf(entry);
    store_.FindExact(target, count_use);
    const std::string tail = entry.GetRedirectTail();
    entry.text = tail.empty() ? target.text : tail;
    entry.SetAIData(target.AIData());
  }
}

}  // namespace quorvex
