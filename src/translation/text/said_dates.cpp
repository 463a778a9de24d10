#include "translation/text/said_dates.h"

#include <algorithm>
#include <array>
#include <string>

#include "core/language/language_rules.h"
#include "core/language/word_class.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {

namespace {

constexpr BigNumber kFirstYear = 1900;
constexpr BigNumber kLastYear = 2099;

template <std::size_t N>
bool IsOneOf(std::string_view word, const std::array<std::string_view, N>& words) {
  return std::ranges::find(words, word) != words.end();
}

bool IsMonth(std::string_view word) {
  static constexpr std::array<std::string_view, 12> kMonths = {
      "January", "February", "March",     "April",   "May",      "June",
      "July",    "August",   "September", "October", "November", "December"};
  return IsOneOf(word, kMonths);
}

bool IsYear(std::string_view digits) {
  const auto value = ValueOf(digits);
  return value && *value >= kFirstYear && *value <= kLastYear;
}

/// "3", "3rd", "third"
bool IsDay(std::string_view word) {
  constexpr BigNumber kLastDay = 31;
  const NumberReading reading = ReadNumber(word);
  if (!reading.is_whole || reading.amounts.size() != 1) return false;
  const auto value = ValueOf(reading.amounts[0].Digits());
  return value && *value >= 1 && *value <= kLastDay;
}

/// "two", "ten"
bool IsCount(const std::string& word) {
  constexpr BigNumber kHighestCounted = 10;
  const NumberReading reading = ReadNumber(word);
  if (!reading.is_whole || reading.is_ordinal || reading.amounts.size() != 1) return false;
  const Amount& amount = reading.amounts[0];
  if (amount.groups.size() != 1 || !amount.groups[0].from_words) return false;
  const auto value = ValueOf(amount.groups[0].digits);
  return value && *value >= 1 && *value <= kHighestCounted;
}

/// What a word says of a date by itself.
DatePlace OpenDate(const std::string& word) {
  static constexpr struct {
    std::string_view words;
    DatePlace place;
  } kOpeners[] = {
      {" in since year summer winter spring autumn fall ", DatePlace::kBeforeYear},
      {" from between by before after through during end beginning middle start "
       "a the this that my your his her our their ",
       DatePlace::kBeforeYearOrAmount},
      {" at ", DatePlace::kBeforeHour},
      {" until till ", DatePlace::kBeforeHourOrYear},
  };
  if (IsMonth(word)) return DatePlace::kBehindMonth;
  if (IsYear(word)) return DatePlace::kBehindYear;
  const std::string key = ' ' + ToLowerCase(word) + ' ';
  for (const auto& opener : kOpeners) {
    if (opener.words.find(key) != std::string_view::npos) return opener.place;
  }
  return DatePlace::kNone;
}

DatePlace FollowWord(DatePlace place, const std::string& word) {
  static constexpr std::array<std::string_view, 5> kBetween = {"to", "or", "and", "through",
                                                               "until"};
  static constexpr std::array<std::string_view, 5> kAboutHours = {"about", "around", "exactly",
                                                                  "approximately", "like"};
  static constexpr std::array<std::string_view, 5> kAboutYears = {"early", "mid", "late", "about",
                                                                  "around"};
  if (IsOneOf(word, kBetween)) {
    if (place == DatePlace::kBehindDay) return DatePlace::kBehindMonth;  // "on May 4 and 5"
    if (place == DatePlace::kBehindYear) return DatePlace::kBeforeYear;
    if (place == DatePlace::kBehindCount) return DatePlace::kWithinEstimate;
  }
  // "March the third"
  if (place == DatePlace::kBehindMonth && word == "the") return place;
  if (const DatePlace opened = OpenDate(word); opened != DatePlace::kNone) return opened;
  if (MayBeBeforeHour(place) && IsOneOf(word, kAboutHours)) return place;
  if (place == DatePlace::kBeforeYear && IsOneOf(word, kAboutYears)) return place;
  if (place == DatePlace::kBehindMonth && IsDay(word)) return DatePlace::kBehindDay;
  if (word == "," || word == "of")
    return place == DatePlace::kBehindCount ? DatePlace::kNone : place;
  return IsCount(word) ? DatePlace::kBehindCount : DatePlace::kNone;
}

/// Words that quantities are said of: "people", "cases", "feet".
bool NamesSeveral(const CTranEntry& unit) {
  static constexpr std::array<std::string_view, 6> kWithoutEnding = {
      "people", "men", "women", "children", "police", "percent"};
  if (unit.code == TranCode::kPluralMeasure || unit.code == TranCode::kSingularMeasure) return true;
  if (unit.code != TranCode::kText) return false;
  const std::string_view word = std::string_view(unit.text).substr(0, unit.text.find(' '));
  if (IsOneOf(word, kWithoutEnding)) return true;
  if (word.size() < 4 || IsUpperLetter(word.front()) || !word.ends_with('s')) return false;
  static constexpr std::array<std::string_view, 4> kSingular = {"ss", "'s", "is",
                                                                "us"};  // "crisis"
  if (IsOneOf(word.substr(word.size() - 2), kSingular)) return false;
  const int word_class = GuessWordClass(word);
  return word_class == kUnknownClass || (word_class < kStatementEdge && (word_class & kNoun) != 0);
}

}  // namespace

DatePlace FollowDate(DatePlace place, const CTranEntry& written) {
  const bool is_english = GetLanguageRules().language == kEnglish;
  if (written.IsParagraph() || !is_english) return DatePlace::kNone;
  std::string text = written.text;
  std::ranges::replace(text, static_cast<char>(kLockSpace), ' ');
  for (std::string& word : SplitString(text, ' ')) {
    if (word.size() > 1 && word.ends_with(',')) word.pop_back();
    if (!word.empty()) place = FollowWord(place, word);
  }
  return place;
}

bool IsSaidYear(std::string_view number, DatePlace place, const CTranEntry& next) {
  const bool is_doubtful =
      place == DatePlace::kBeforeYearOrAmount || place == DatePlace::kBeforeHourOrYear;
  if (!is_doubtful && place != DatePlace::kBehindMonth && place != DatePlace::kBehindDay &&
      place != DatePlace::kBeforeYear) {
    return false;
  }
  const NumberReading reading = ReadNumber(number);
  if (!reading.is_whole || reading.is_ordinal || reading.amounts.size() != 1) return false;
  const Amount& amount = reading.amounts[0];
  const bool is_one_number = amount.groups.size() == 1 && amount.groups[0].from_words &&
                             amount.decimals.empty() && amount.unit == 1 && amount.currency < 0;
  if (!is_one_number || !IsYear(amount.groups[0].digits)) return false;
  // "from two thousand to three thousand"
  if (is_doubtful && amount.groups[0].digits.ends_with("00")) return false;
  return !NamesSeveral(next);
}

bool IsSaidHour(std::string_view number, DatePlace place, const CTranEntry& next) {
  constexpr BigNumber kLastHour = 12;
  constexpr BigNumber kLastMinute = 59;
  if (!MayBeBeforeHour(place)) return false;
  const NumberReading reading = ReadNumber(number);
  if (!reading.is_whole || reading.is_ordinal || reading.amounts.size() != 1) return false;
  const Amount& amount = reading.amounts[0];
  if (amount.groups.size() < 2 || !amount.decimals.empty() || amount.currency >= 0) return false;
  if (!std::ranges::all_of(amount.groups, &DigitGroup::from_words)) return false;
  const std::string& hour = amount.groups[0].digits;
  const std::string minutes = amount.Digits().substr(hour.size());
  const bool is_name =
      next.code == TranCode::kText && !next.text.empty() && IsUpperLetter(next.text.front());
  return ValueOf(hour) <= kLastHour && minutes.size() == 2 && ValueOf(minutes) <= kLastMinute &&
         !is_name && !NamesSeveral(next);
}

}  // namespace quorvex
