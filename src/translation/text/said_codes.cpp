#include "translation/text/said_codes.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "core/language/word_class.h"
#include "core/numbers/num_str.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "translation/text/said_quantities.h"
#include "translation/text/said_rows.h"

namespace quorvex {

namespace {

bool AreDigits(std::string_view word) {
  return !word.empty() && std::ranges::all_of(word, IsDigitChar);
}

/// "nine", "oh"
bool IsSaidDigit(const std::string& number) {
  constexpr BigNumber kTen = 10;
  return !IsDigitChar(number.front()) && number.find(' ') == number.npos &&
         ValueOfWords(number) < kTen;
}

/// "man" and "time", of which there is one
bool NamesThing(const CTranEntry& next) {
  const std::string_view word = std::string_view(next.text).substr(0, next.text.find(' '));
  return next.code == TranCode::kText && !IsName(next) &&
         (word == "time" || GuessWordClass(word) == kNoun);
}

/// "line" and "page" ask for digits, and so does the unit behind an amount.
bool IsBehindLabel(const CTranEntry& next, const TranState& state) {
  return state.number_style == CNumStr::kNumerals && !NamesMeasure(next);
}

/// "405 | two miles", "page 20 | two lines", "May 15 | two weeks", but not "2 fifty dollars" and
/// "200 five pounds". Elsewhere "20 five" may be 25.
bool IsWrittenCode(std::string_view digits, std::string_view rest, const CTranEntry& next_unit,
                   const TranState& state) {
  constexpr std::size_t kFewestDigits = 3;
  const std::string_view next = rest.substr(0, rest.find(' '));
  if (IsDigitChar(next.front()) || TakesGroupWord(next) || ValueOfWords(next) == 0) return false;
  const bool bears_number = BearsDigits(state) || IsBehindLabel(next_unit, state);
  if (bears_number || IsBehindMonth(state.date)) return true;
  return digits.size() >= kFewestDigits && !digits.ends_with("00");
}

/// Where a code ends that was read out: the "nine one one" of "nine one one five times". Amounts
/// are read out as well, and so are names: "the odometer read four five two one miles", "flight one
/// two one five passengers".
std::size_t FindEndOfReadOutCode(std::string_view words, Counted counted, const TranState& state) {
  constexpr std::size_t kFewestDigits = 3;
  const std::string before = WordBefore(state);
  const bool bears_code =
      before == "the" ||
      (BearsDigits(state) && !IsAmong(before, " weight mileage distance speed pressure "));
  const bool is_code = words.starts_with("nine one one ") ||
                       (bears_code && (counted == Counted::kMeasure || counted == Counted::kSize));
  if (!is_code) return words.npos;
  const std::vector<std::string> numbers = SplitGroups(words);
  auto end = std::find_if_not(numbers.begin(), numbers.end() - 1, IsSaidDigit);
  // "nine one one two three times"
  constexpr std::ptrdiff_t kMostTogether = 3;
  const bool ends_in_guess = end == numbers.end() - 1 && end - numbers.begin() > kMostTogether &&
                             MakeEstimate(*(end - 1), *end);
  if (ends_in_guess) --end;
  const auto count = static_cast<std::size_t>(end - numbers.begin());
  if (count < kFewestDigits || ValueOfWords(*end) == 0) return words.npos;
  return std::accumulate(
      numbers.begin(), end, count - 1,
      [](std::size_t size, const std::string& word) { return size + word.size(); });
}

}  // namespace

std::string JoinDigits(std::string_view words, bool in_any_strokes) {
  std::string joined;
  bool was_digit = false;
  for (const std::string& word : SplitString(words, ' ')) {
    const bool is_digit = (in_any_strokes || word.size() == 1) && AreDigits(word);
    if (!joined.empty() && !(was_digit && is_digit)) joined += ' ';
    joined += word;
    was_digit = is_digit;
  }
  return joined;
}

bool GoesOnInDigits(std::string_view said, std::string_view next) {
  constexpr std::string_view kFirstInOneStroke = "2067";
  const bool is_whole_year = said.size() == kFirstInOneStroke.size() && said < kFirstInOneStroke;
  const auto is_written = [](char c) { return IsDigitChar(c) || c == ' '; };
  return IsDigitChar(next.front()) && std::ranges::all_of(said, is_written) && !is_whole_year;
}

std::size_t FindEndOfCode(std::string_view words, const CTranEntry& next, const TranState& state) {
  const NumberReading reading = ReadNumber(words);
  const auto behind_digits =
      std::ranges::find_if_not(words, [](char c) { return IsDigitChar(c) || c == ' '; });
  const auto blank = behind_digits == words.begin()
                         ? words.find(' ')
                         : words.rfind(' ', behind_digits - words.begin());
  const bool is_whole = reading.amounts.size() == 1 && reading.is_whole && !reading.is_ordinal &&
                        reading.amounts[0].decimals.empty() && reading.amounts[0].unit == 1;
  if (!is_whole || blank == words.npos) return words.npos;
  const Counted counted = WhatIsCounted(reading.amounts[0], next, state);
  const std::string_view first = words.substr(0, blank), rest = words.substr(blank + 1);
  const bool counts_one = rest == "one" || words == "nine one one one";
  const bool begins_range = IsAmong(next.text, " or to ");  // "911 two or three times"
  const bool is_count =
      counted != Counted::kNothing || begins_range || (counts_one && NamesThing(next));
  if (!is_count) return words.npos;
  if (!IsDigitChar(first.front())) return FindEndOfReadOutCode(words, counted, state);
  return IsWrittenCode(first, rest, next, state) ? blank : words.npos;
}

}  // namespace quorvex
