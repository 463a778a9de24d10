#include "realtime/unsent_text.h"

#include <algorithm>
#include <map>
#include <utility>

#include "document/eng_doc.h"
#include "document/model/place_from_end.h"
#include "realtime/air_lines.h"

namespace quorvex {

namespace {

/// Far more than anybody holds back on purpose, and little enough to be kept at each stroke.
constexpr int kMostCharacters = 5000;

/// Text of a transcript that is read from its end backwards.
class TextBeforeEnd {
 public:
  /// Adds what a paragraph has of it behind an index.
  template <class IsWanted>
  void Read(const CParagraph& paragraph, int behind, const IsWanted& is_wanted) {
    const std::u16string& units = paragraph.text().units();
    bool goes_on = false;
    for (int i = paragraph.GetTextLength() - 1; i > behind; --i) {
      const char16_t unit = units[static_cast<std::size_t>(i)];
      if (!IsText(unit)) continue;
      ++to_end_;
      if (!std::exchange(goes_on, is_wanted(i)) && goes_on) found_.emplace_back();
      if (!goes_on) continue;
      found_.back().to_end = to_end_;
      found_.back().text += unit;
      ++size_;
    }
  }
  int size() const { return size_; }
  std::vector<UnsentText> Take() {
    for (UnsentText& each : found_) std::ranges::reverse(each.text);
    return std::move(found_);
  }

 private:
  std::vector<UnsentText> found_;
  int to_end_ = 0;
  int size_ = 0;
};

/// Marks the words that begin at these indexes, and the blanks between them. A word may go on in
/// text that was written while output was off: that is no part of it.
std::vector<char> MarkWords(const CParagraph& paragraph, const std::vector<int>& starts) {
  const std::u16string& text = paragraph.text().units();
  std::vector<char> marks(text.size());
  for (const int start : starts) {
    int i = paragraph.text().SkipCodes(start);
    while (i < paragraph.GetTextLength() && text[i] == u' ') i = paragraph.text().NextText(i);
    const AirMark mark = paragraph.air().At(i);
    for (; i < paragraph.GetTextLength() && text[i] != u' '; ++i) {
      if (IsText(text[i]) && paragraph.air().At(i) != mark) break;
      marks[i] = true;
    }
  }
  std::size_t last = text.size();
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (marks[i]) {
      while (last < i) marks[last++] = true;
      last = i + 1;
    } else if (IsText(text[i]) && text[i] != u' ') {
      last = text.size();
    }
  }
  return marks;
}

bool MarkOnAir(CParagraph& paragraph, int index, const std::u16string& text) {
  if (!paragraph.GetPlainText(index).starts_with(text)) return false;
  AirMarks on_air;
  on_air.ReplaceLive(CodedText(), 0, 0, text, AirMark::kOnAir);
  int left = static_cast<int>(text.size());
  for (int i = index; left > 0; ++i) {
    if (!paragraph.text().IsTextAt(i)) continue;
    paragraph.TakeAirMarks(on_air, 0, 1, i);
    --left;
  }
  return true;
}

}  // namespace

std::vector<UnsentText> ReadUnsentText(const CDocHandle& sent) {
  TextBeforeEnd unsent;
  for (const CParagraph* at = &sent.GetDocument().GetLastParagraph(); at; at = at->Previous()) {
    const auto was_on_air = [at](int i) { return at->air().At(i) == AirMark::kOnAir; };
    unsent.Read(*at, at == sent.paragraph() ? sent.GetCharIndex() : -1, was_on_air);
    if (at == sent.paragraph() || unsent.size() >= kMostCharacters) break;
  }
  return unsent.Take();
}

std::vector<UnsentText> ReadWordsAt(const std::vector<const CDocHandle*>& places) {
  std::map<const CParagraph*, std::vector<int>> words;
  for (const CDocHandle* const place : places) {
    words[place->paragraph()].push_back(std::max(place->index(), 0));
  }
  TextBeforeEnd found;
  const CParagraph* at =
      places.empty() ? nullptr : &places.front()->GetDocument().GetLastParagraph();
  for (; at && !words.empty(); at = at->Previous()) {
    const std::vector<char> is_of_words = MarkWords(*at, words[at]);
    found.Read(*at, -1, [&](int i) { return is_of_words[static_cast<std::size_t>(i)]; });
    words.erase(at);
  }
  return found.Take();
}

std::optional<CDocHandle> FindUnsentText(CEngDoc& document, const std::vector<UnsentText>& unsent) {
  std::optional<CDocHandle> sent;
  for (const UnsentText& each : unsent) {
    std::optional<CDocHandle> at = FindFromEnd(document, each.to_end);
    if (!at || !MarkOnAir(at->GetParagraph(), at->index(), each.text)) continue;
    at->SetIndex(at->GetParagraph().text().PreviousText(at->index()));
    sent = at;
  }
  return sent;
}

CDocHandle FindLastUnknown(const CDocHandle& from) {
  CDocHandle last(from);
  while (true) {
    const CParagraph& paragraph = last.GetParagraph();
    for (int i = last.GetCharIndex() + 1; i < paragraph.GetTextLength(); ++i) {
      if (HoldsLiveText(paragraph, i, i + 1)) return last;
      last.SetCharIndex(i);
    }
    if (last.IsLastParagraph()) return last;
    last.MoveTo(*paragraph.Next(), -1);
  }
}

void ForgetAirMarks(const CDocHandle& from, const CDocHandle& to) {
  for (CParagraph* at = from.paragraph(); at; at = at->Next()) {
    const int first = at == from.paragraph() ? from.GetCharIndex() + 1 : 0;
    const int end = at == to.paragraph() ? to.GetCharIndex() + 1 : at->GetTextLength();
    at->TakeAirMarks({}, first, end - first, first);
    if (at == to.paragraph()) return;
  }
}

}  // namespace quorvex
