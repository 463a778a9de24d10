#include "document/sharing/peer_redaction.h"

#include <algorithm>
#include <vector>

#include "core/text/chars.h"
#include "document/editing/pending_changes.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/model/stretch.h"
#include "document/sharing/letters.h"

namespace quorvex {

namespace {

/// For each letter of a peer's text whether he has redacted it now.
std::vector<bool> ListNewlyRedacted(const TextChange& change) {
  // Whoever leaves a paragraph in the same moment may have given it a capital.
  const WordsOfText before(ToLowerW(change.GetTextBefore()));
  const std::u16string after = ToLowerW(change.GetTextAfter());
  if (before.letters != WordsOfText(after).letters) return {};
  std::vector<bool> redacted = ListRedacted(after);
  const std::vector<bool> was = ListRedacted(before.text);
  for (std::size_t i = 0; i < redacted.size(); ++i) redacted[i] = redacted[i] && !was[i];
  return redacted;
}

bool HoldsWord(const Stretch& stretch) {
  const auto& [start, end] = stretch;
  return start.paragraph() != end.paragraph() ||
         HasWord(start.GetParagraph().GetPlainText(start.index(), end.index()));
}

}  // namespace

bool OnlyRedacts(const TextChange& change) {
  return std::ranges::count(ListNewlyRedacted(change), true) > 0;
}

std::optional<PeerResult> RedactLikePeer(CEngDoc& document, const PeerPlace& place,
                                         const TextChange& change) {
  const std::vector<bool> redacted = ListNewlyRedacted(change);
  if (std::ranges::count(redacted, true) == 0) return {};
  Letters& letters = document.Get<Letters>();
  const std::vector<Letters::Place> places = letters.Find(change.letters);
  LetterIds sealed;
  std::vector<Stretch> replaced;
  for (std::size_t i = 0; i < redacted.size(); ++i) {
    if (!redacted[i]) continue;
    sealed.push_back(change.letters[i]);
    // The host's copy decides what has taken its place, and comes to the guests.
    if (places[i].paragraph || document.IsSessionGuest()) continue;
    const auto stretch = FindReplacement(document, places, i, i + 1, place.paragraph);
    if (stretch && HoldsWord(*stretch)) replaced.push_back(*stretch);
    while (i + 1 < redacted.size() && redacted[i + 1] && !places[i + 1].paragraph) {
      sealed.push_back(change.letters[++i]);
    }
  }
  bool is_done = letters.Seal(sealed);
  for (const auto& [start, end] : replaced) {
    letters.Redact(start, end);
    is_done = true;
  }
  return PeerResult{.is_done = is_done || letters.AreHere(sealed)};
}

}  // namespace quorvex
