#include "document/editing/sent_text.h"

#include <algorithm>

#include "core/text/chars.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

MarkedLetters WithoutBlanks(MarkedLetters letters) {
  std::erase_if(letters, [](const auto& letter) { return IsSpaceOrLockspace(letter.character); });
  return letters;
}

/// What stands between some letters at the start of a text and some at its end.
struct Middle {
  int start;
  int end;
};

Middle FindMiddle(const MarkedLetters& letters, std::size_t first, std::size_t last, int end) {
  return {first == 0 ? 0 : letters[first - 1].index + 1,
          last == 0 ? end : letters[letters.size() - last].index};
}

}  // namespace

SentText::SentText(CEngDoc& document, const std::set<int>& paragraphs) {
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (!paragraphs.contains(at->GetId())) continue;
    const int start = text_.size();
    parts_.push_back({at, start});
    text_.Replace(start, 0, at->GetText() + u' ');
    for (int i = 0; i <= at->GetTextLength(); ++i) marks_.push_back(at->air().At(i));
  }
}

void SentText::TakeOver(const SentText& before) const {
  const int size = text_.size();
  const MarkedLetters old =
      WithoutBlanks(ReadLetters(before.text_, before.marks_, 0, before.text_.size()));
  const MarkedLetters now = WithoutBlanks(ReadLetters(text_, marks_, 0, size));
  // Whole words at both ends are the same, also where paragraphs were joined or split. A word that
  // somebody has corrected holds codes, but other strokes have written another word.
  const auto is_in_word = [&](std::size_t letter) {
    if (letter == 0 || letter >= now.size()) return false;
    const int before = now[letter - 1].index;
    const int here = now[letter].index;
    const int strokes = text_.FindCode(before + 1, kStrokesCode);
    return text_.PreviousText(here) == before && (strokes == -1 || strokes > here) &&
           AreOfOneWord(now[letter - 1].character, now[letter].character);
  };
  const std::size_t common = std::min(old.size(), now.size());
  std::size_t first = 0;
  while (first < common && old[first].character == now[first].character) ++first;
  while (is_in_word(first)) --first;
  std::size_t last = 0;
  const auto from_end = [](const MarkedLetters& letters, std::size_t i) {
    return letters[letters.size() - 1 - i];
  };
  while (last < common - first && from_end(old, last).character == from_end(now, last).character) {
    ++last;
  }
  while (is_in_word(now.size() - last)) --last;

  std::vector<AirMark> marks(static_cast<std::size_t>(size));
  const auto mark = [&marks](const MarkedLetter& letter, AirMark its) {
    marks[static_cast<std::size_t>(letter.index)] = its;
  };
  for (std::size_t i = 0; i < first; ++i) mark(now[i], old[i].mark);
  for (std::size_t i = 0; i < last; ++i) mark(from_end(now, i), from_end(old, i).mark);
  const auto [start, end] = FindMiddle(now, first, last, size);
  const auto [old_start, old_end] = FindMiddle(old, first, last, before.text_.size());
  AirEdit edit{.start = start,
               .end = end,
               .old = ReadLetters(before.text_, before.marks_, old_start, old_end),
               .mark = AirMark::kOnAir,
               .mark_for_more = AirMark::kOffAir};
  for (const MarkedLetter& letter : JudgeNewWords(edit, text_, marks, start, end)) {
    mark(letter, letter.mark);
  }
  for (const Part& part : parts_) {
    part.paragraph->PutOnAir(
        [&](int index) { return GetMarkAt(marks, part.start + index) >= AirMark::kOnAir; });
  }
}

}  // namespace quorvex
