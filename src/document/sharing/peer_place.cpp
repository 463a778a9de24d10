#include "document/sharing/peer_place.h"

#include <algorithm>

#include "core/text/chars.h"
#include "document/eng_doc.h"
#include "document/sharing/user_positions.h"
#include "document/sharing/words_of_text.h"

namespace quorvex {

std::optional<CDocHandle> FindPlace(CEngDoc& document, const PeerPlace& place, int least) {
  CParagraph* const paragraph = document.GetParagraphById(place.paragraph);
  if (!paragraph) return {};
  return CDocHandle(document, *paragraph,
                    std::clamp(place.index, least, paragraph->GetTextLength()));
}

CDocHandle FindLivePlace(CEngDoc& document, const std::optional<CDocHandle>& named) {
  if (named && named->IsLastParagraph()) return *named;
  CDocHandle end(document);
  end.MoveTo(document.GetLastParagraph(), document.GetLastParagraph().GetTextLength());
  return end;
}

bool Follows(const CParagraph* paragraph, const CParagraph* other) {
  constexpr int kMostParts = 10;
  for (int i = 0; other && i < kMostParts; ++i, other = other->Next()) {
    if (other == paragraph) return true;
  }
  return false;
}

bool IsPending(const CParagraph& paragraph) { return !paragraph.TestFlags(kTextPart); }

bool IsInStep(const std::optional<CDocHandle>& at, const PeerPlace& place) {
  return at && !IsPending(at->GetParagraph()) && at->GetParagraph().GetTextHash() == place.hash;
}

bool StandsHere(const CDocHandle& at, std::u16string_view text) {
  const std::u16string_view all = at.GetParagraph().GetText();
  return all.substr(std::clamp<int>(at.index(), 0, std::ssize(all))).starts_with(text);
}

bool HoldsLetters(const CParagraph& paragraph, std::u16string_view text) {
  return paragraph.GetPlainText().find(WordsOfText(text).letters) != std::u16string::npos;
}

CDocHandle FindEndBehindWaitingWords(CEngDoc& document) {
  if (TranslationSink* const translation = document.translation()) translation->WriteWaitingWords();
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  return end;
}

bool WouldHoldUpTheHost(const CDocHandle& at, std::ptrdiff_t replaced, std::ptrdiff_t added) {
  // As long as 40 minutes of a fast speaker with a code for each word, so such a paragraph can
  // still be corrected.
  constexpr std::ptrdiff_t kLongest = 60'000;
  const std::ptrdiff_t now = at.GetParagraph().GetTextLength();
  const std::ptrdiff_t then = std::max<std::ptrdiff_t>(now - replaced, 0) + added;
  return then > now && then > kLongest && !at.GetDocument().IsSessionGuest();
}

}  // namespace quorvex
