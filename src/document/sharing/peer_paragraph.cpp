#include "document/sharing/peer_paragraph.h"

#include <algorithm>

#include "document/eng_doc.h"

namespace quorvex {

namespace {

constexpr char16_t kSeparator = u'\u2029';

std::u16string GetLetters(std::u16string_view text) {
  std::u16string letters(text);
  std::erase_if(letters, [](char16_t unit) { return !IsText(unit); });
  return letters;
}

/// Whether the paragraph doesn't have the end of this text any more.
bool LacksEnd(const CParagraph& paragraph, std::u16string_view text) {
  constexpr std::size_t kEnough = 20;
  const std::u16string letters = GetLetters(text);
  const std::size_t start = letters.size() - std::min(letters.size(), kEnough);
  return GetLetters(paragraph.GetText()).find(letters.substr(start)) == std::u16string::npos;
}

}  // namespace

PeerParagraph::PeerParagraph(const CDocHandle& all)
    : parts_{all}, text_(all.GetParagraph().GetText()) {}

PeerParagraph::PeerParagraph(const CDocHandle& first, int next, std::u16string_view old_text)
    : PeerParagraph(first) {
  // A peer may name any paragraph as the next one.
  constexpr std::size_t kMostParts = 10;
  const CParagraph* const end = first.GetDocument().GetParagraphById(next);
  if ((next != 0 && !end) || !LacksEnd(first.GetParagraph(), old_text)) return;
  std::vector<CDocHandle> parts = parts_;
  std::u16string text = text_;
  for (CParagraph* part = first.GetParagraph().Next(); part != end; part = part->Next()) {
    if (!part || parts.size() == kMostParts) return;
    parts.emplace_back(first.GetDocument(), *part);
    text += kSeparator + part->GetText();
  }
  parts_ = std::move(parts);
  text_ = std::move(text);
}

CDocHandle PeerParagraph::GetPlace(int index) const {
  for (const CDocHandle& part : parts_) {
    const int length = part.GetParagraph().GetTextLength();
    if (index <= length) return {part.GetDocument(), part.GetParagraph(), index};
    index -= length + 1;
  }
  return parts_.back();
}

int PeerParagraph::FindIndex(const CDocHandle& place) const {
  int start = 0;
  for (const CDocHandle& part : parts_) {
    if (part.paragraph() == place.paragraph()) return start + std::max(place.index(), 0);
    start += part.GetParagraph().GetTextLength() + 1;
  }
  return -1;
}

const CParagraph* PeerParagraph::GetPartBehind(const CDocHandle& at) const {
  return at.paragraph() == parts_.back().paragraph() ? nullptr : at.GetParagraph().Next();
}

}  // namespace quorvex
