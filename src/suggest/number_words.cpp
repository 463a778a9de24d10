#include "suggest/number_words.h"

#include <algorithm>
#include <vector>

#include "core/language/language_rules.h"
#include "core/numbers/num_str.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"

namespace quorvex {
namespace {

struct Word {
  int start = 0;
  int end = 0;
  std::string text;  ///< in small letters
};

/// Hyphens part words here: "twenty-one" is two.
std::vector<Word> SplitIntoWords(const CodedText& text) {
  std::vector<Word> words;
  bool in_word = false;
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
    const bool is_letter = IsWordCharNotHyphen(text.At(i));
    if (is_letter && !in_word) words.push_back({.start = i});
    in_word = is_letter;
    if (!is_letter) continue;
    words.back().end = i + 1;
    if (text.At(i) == kLiteralOn || text.At(i) == kLiteralOff) continue;
    words.back().text += static_cast<char>(WideToByte(ToLowerChar(text.At(i))));
  }
  return words;
}

/// No end of a clause stands between them.
bool AreJoined(const CParagraph& paragraph, const Word& first, const Word& second) {
  const std::u16string gap = paragraph.GetPlainText(first.end, second.start);
  for (const char16_t* const end : {u", ", u"? ", u". ", u"; ", u": ", u"! ", u"--", u"\""}) {
    if (gap.find(end) != std::u16string::npos) return false;
  }
  return true;
}

}  // namespace

std::u16string NumberWords::GetText() const {
  return empty() ? u"" : start.GetParagraph().GetPlainText(start.index(), end.index());
}

NumberWords MarkNumberWords(const CDocHandle& at) {
  CParagraph& paragraph = at.GetParagraph();
  const std::vector<Word> words = SplitIntoWords(paragraph.text());
  const auto is_number = [&](auto word) { return word != words.end() && IsListedWord(word->text); };
  const int here = paragraph.text().BackOverCodes(std::max(at.index(), 0));
  auto first = std::ranges::find_if(words, [&](const Word& word) { return word.end >= here; });
  if (!is_number(first) && first != words.begin() &&
      (first == words.end() || first->start >= here)) {
    --first;
  }
  if (!is_number(first)) return {at, at};

  auto last = first;
  while (first != words.begin() && is_number(first - 1) && AreJoined(paragraph, first[-1], *first))
    --first;
  while (is_number(last + 1) && AreJoined(paragraph, *last, last[1])) ++last;
  const std::string& group_word = GetLanguageRules().numbers.group_word;
  if (first->text == group_word) ++first;
  if (first <= last && last->text == group_word) --last;
  if (first > last) return {at, at};

  // The sign goes with the amount, or "$5" would become "$five dollars".
  const int before = paragraph.text().PreviousText(first->start);
  const int start = paragraph.GetCharAt(before) == u'$' ? before : first->start;
  return {{at.GetDocument(), paragraph, start}, {at.GetDocument(), paragraph, last->end}};
}

}  // namespace quorvex
