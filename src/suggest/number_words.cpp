#include "suggest/number_words.h"

#include <algorithm>
#include <vector>

#include "core/language/language_rules.h"
#include "core/numbers/num_str.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"

namespace quorvex {
namespace {

struct Word {
  int start = 0;
  int end = 0;
  std::string text;  ///< in small letters
};

/// Splits the text at hyphens too: "twenty-one" is two words here.
std::vector<Word> SplitIntoWords(const CodedText& text) {
  std::vector<Word> words;
  bool in_word = false;
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
    const bool is_letter = IsWordCharNotHyphen(text.At(i));
    if (is_letter && !in_word) words.push_back({.start = i});
    in_word = is_letter;
    if (!is_letter) continue;
    words.back().end = i + 1;
    if (IsLiteralMark(text.At(i))) continue;
    words.back().text += static_cast<char>(WideToByte(ToLowerChar(text.At(i))));
  }
  return words;
}

/// Whether two neighbouring words may belong to one number: no end of a clause parts them, and
/// together they would be written as one number. "Two hundred and five" is one, "twenty and five"
/// are two.
bool AreJoined(const CParagraph& paragraph, const Word& first, const Word& second) {
  const std::u16string gap = paragraph.GetPlainText(first.end, second.start);
  for (const char16_t* const end :
       {u", ", u"? ", u". ", u"; ", u": ", u"! ", u"--", u"\"", u" - ", u" \u2013 "}) {
    if (gap.find(end) != std::u16string::npos) return false;
  }
  // A fraction such as "3/4" is marked as a whole, but "five/six" are two numbers.
  const bool are_digits = IsDigitChar(first.text.back()) && IsDigitChar(second.text.front());
  if (gap == u"/" && !are_digits) return false;
  // "fifty-fifty" are two numbers; "fifty-five" is one, and so is the fraction "one-fourth".
  const bool are_words = !IsDigitChar(first.text.back()) && !IsDigitChar(second.text.front());
  if (gap == u"-" && are_words && !ReadNumber(second.text).is_ordinal &&
      !ContinuesNumber(first.text, second.text)) {
    return false;
  }
  return second.text != GetLanguageRules().numbers.group_word || TakesGroupWord(first.text);
}

using WordPlace = std::vector<Word>::const_iterator;

/// Narrows the words from `first` to `last` to the one number that the word `here` belongs to:
/// "between five and six" holds two numbers, "five hundred and six" one.
void KeepOneNumber(WordPlace& first, WordPlace& last, WordPlace here) {
  std::vector<std::string> said;
  for (WordPlace word = first; word <= last; ++word) said.push_back(word->text);
  const auto count_words = [](const std::string& text) {
    return std::ranges::count(text, ' ') + 1;
  };
  for (const SaidNumber& number : SplitNumbers(JoinStrings(said, ' '))) {
    // The word that links two numbers, as "and", belongs to neither.
    if (!number.before.empty()) first += count_words(number.before) - 2;
    const WordPlace end = first + count_words(number.text);
    if (here < end) {
      last = end - 1;
      return;
    }
    first = end;
  }
}

/// Whether the words before `first` count it, so that it is no number of its own: in "two and a
/// half million dollars", "million dollars" mustn't be marked as a sum by itself.
bool IsOnlyCounted(const CParagraph& paragraph, const Word& before, const Word& first) {
  constexpr std::string_view kCounts = " a half quarter few couple of several many ";
  return GetLanguageRules().language == kEnglish && TakesGroupWord(first.text) &&
         kCounts.find(' ' + before.text + ' ') != std::string_view::npos &&
         paragraph.GetPlainText(before.end, first.start).size() == 1;
}

/// Where the marked text begins. A "$", decimal point or bracket in front goes with the number:
/// otherwise "$5" would become "$five dollars" and ".08" would become ".zero eight", and
/// "(619)555-0143" would lose half its brackets.
int StartOfAmount(const CParagraph& paragraph, const Word& first, const Word& last) {
  const CodedText& text = paragraph.text();
  int start = first.start;
  const auto take = [&](char16_t sign) {
    const int before = text.PreviousText(start);
    if (paragraph.GetCharAt(before) != sign) return;
    // The hyphen of "I-95", the period of "No.5" and a dash don't belong to the number.
    const char16_t previous = paragraph.GetCharAt(text.PreviousText(before));
    if (sign == u'$' || (!IsWordCharNotHyphen(previous) && previous != sign)) start = before;
  };
  const bool is_digits = IsDigitChar(first.text.front());
  if (is_digits) take(static_cast<char16_t>(GetLanguageRules().numbers.decimal_symbol));
  take(u'$');
  if (is_digits) take(u'-');
  const std::u16string written = paragraph.GetPlainText(first.start, last.end);
  if (written.find(u')') < written.find(u'(')) take(u'(');
  return start;
}

/// Where the marked text ends: "10%" and "three-quarters" are marked as a whole, as "3/4" is.
int EndOfAmount(const CParagraph& paragraph, const std::vector<Word>& words, const Word& last) {
  const int behind = paragraph.text().SkipCodes(last.end);
  if (paragraph.GetCharAt(behind) == u'%') return behind + 1;
  const Word* const next = &last == &words.back() ? nullptr : &last + 1;
  const bool is_fraction = next != nullptr && next->text.starts_with("quarter") &&
                           paragraph.GetPlainText(last.end, next->start) == u"-";
  return is_fraction ? next->end : last.end;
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

  const auto here_word = first;
  auto last = first;
  while (first != words.begin() && is_number(first - 1) && AreJoined(paragraph, first[-1], *first))
    --first;
  while (is_number(last + 1) && AreJoined(paragraph, *last, last[1])) ++last;
  const std::string& group_word = GetLanguageRules().numbers.group_word;
  if (first->text == group_word) ++first;
  if (first <= last && last->text == group_word) --last;
  if (first > last) return {at, at};
  KeepOneNumber(first, last, std::clamp(here_word, first, last));
  if (first != words.begin() && IsOnlyCounted(paragraph, first[-1], *first)) return {at, at};

  return {{at.GetDocument(), paragraph, StartOfAmount(paragraph, *first, *last)},
          {at.GetDocument(), paragraph, EndOfAmount(paragraph, words, *last)}};
}

}  // namespace quorvex
