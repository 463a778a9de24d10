#include "interchange/rtf/rtf_label.h"

#include <algorithm>

#include "core/text/chars.h"
#include "document/model/text_codes.h"

namespace quorvex {
namespace {

constexpr char16_t kBlankCharacters[] = {u' ', kLockSpace, kTab, 0};
constexpr std::u16string_view kBlanks = kBlankCharacters;

constexpr std::u16string_view kLabels[] = {u"Q", u"A", u"QUESTION", u"ANSWER"};
constexpr std::u16string_view kMarks = u".:)-";

void SkipBlanks(std::u16string_view& text) {
  text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
}

}  // namespace

std::u16string_view WordsBehindLabel(std::u16string_view text) {
  std::u16string_view words = text;
  SkipBlanks(words);
  const auto letters = static_cast<std::size_t>(
      std::ranges::find_if_not(words, [](char16_t c) { return IsLetter(c); }) - words.begin());
  if (std::ranges::find(kLabels, ToUpperW(words.substr(0, letters))) == std::end(kLabels)) {
    return text;
  }
  words.remove_prefix(letters);
  const std::size_t marks = std::min(words.find_first_not_of(kMarks), words.size());
  words.remove_prefix(marks);
  const bool goes_on = !words.empty() && kBlanks.find(words.front()) == kBlanks.npos;
  SkipBlanks(words);
  // "A car hit me": without its mark it is a word like others.
  const bool is_word = marks == 0 && !words.empty() && (goes_on || IsLetter(words.front()));
  return is_word ? text : words;
}

std::u16string_view WordsBehindGivenLabel(std::u16string_view text) {
  const std::u16string_view words = WordsBehindLabel(text);
  if (words.size() < text.size()) return words;
  const auto letters = std::ranges::find_if_not(
      text, [](char16_t c) { return IsLetter(c) || kBlanks.find(c) != kBlanks.npos; });
  const auto marks = text.substr(static_cast<std::size_t>(letters - text.begin()));
  std::u16string_view word(text.begin(), letters);
  SkipBlanks(word);
  word = word.substr(0, word.find_last_not_of(kBlanks) + 1);
  const bool is_label = !word.empty() && word.find_first_of(kBlanks) == word.npos &&
                        !marks.empty() && kMarks.find(marks.front()) != kMarks.npos &&
                        marks.substr(1).find_first_not_of(kBlanks) == marks.npos;
  return is_label ? text.substr(text.size()) : text;
}

bool MayBecomeLabel(std::u16string_view start, std::u16string_view own) {
  const auto without_marks = [](std::u16string_view text) {
    return ToUpperW(text.substr(0, text.find_last_not_of(kMarks) + 1));
  };
  const std::u16string text = without_marks(start);
  const bool has_mark = text.size() < start.size();
  const auto may_be = [&](std::u16string_view label) {
    return has_mark ? label == text && !text.empty() : label.starts_with(text);
  };
  return std::ranges::any_of(kLabels, may_be) || may_be(without_marks(own)) ||
         own.starts_with(start);  // the French have a blank before the mark
}

}  // namespace quorvex
