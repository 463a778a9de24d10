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

/// What has taken the place of letters that are gone: all between those that stood around them.
std::optional<Stretch> FindReplaced(CEngDoc& document, const PeerPlace& place,
                                    const Letters::Place* before, const Letters::Place* behind) {
  CParagraph* const named = document.GetParagraphById(place.paragraph);
  CParagraph* const first = before ? before->paragraph : named;
  CParagraph* const last = behind ? behind->paragraph : before ? first : named;
  if (!first || !last || !Follows(last, first)) return {};
  Stretch all{{document, *first, before ? before->index + 1 : 0},
              {document, *last, behind ? behind->index : last->GetTextLength()}};
  all.start.SkipToTextChar();
  while (all.start.IsBefore(all.end) && IsSpaceOrLockspace(all.start.GetChar())) {
    all.start.MoveChars(1);
  }
  if (!all.start.IsBefore(all.end)) return {};
  const bool has_word =
      first != last || HasWord(first->GetPlainText(all.start.index(), all.end.index()));
  return has_word ? std::optional(all) : std::nullopt;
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
    const auto stands = [](const Letters::Place& each) { return each.paragraph != nullptr; };
    const auto before = std::find_if(places.rend() - i, places.rend(), stands);
    const auto behind = std::find_if(places.begin() + i, places.end(), stands);
    const auto stretch = FindReplaced(document, place, before == places.rend() ? nullptr : &*before,
                                      behind == places.end() ? nullptr : &*behind);
    if (stretch) replaced.push_back(*stretch);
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
