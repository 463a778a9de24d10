#include "translation/text/said_quantities.h"

#include <algorithm>
#include <array>

#include "core/language/language_rules.h"
#include "core/language/word_class.h"
#include "core/numbers/num_str.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {

namespace {

template <std::size_t N>
bool Lists(const std::array<std::string_view, N>& words, std::string_view word) {
  return std::ranges::find(words, word) != words.end();
}

/// "hour", "milligram", "mm"
bool IsUnitOfMeasure(std::string_view word) {
  static constexpr std::array<std::string_view, 9> kMetricPrefixes = {
      "micro", "milli", "centi", "deci", "kilo", "mega", "giga", "tera", "nano"};
  static constexpr std::array<std::string_view, 11> kMetric = {
      "gram", "meter", "metre", "liter", "litre", "watt", "volt", "amp", "ohm", "hertz", "byte"};
  static constexpr std::array<std::string_view, 31> kOthers = {
      "second", "minute", "hour",    "day",     "week",  "month",  "year", "inch",
      "foot",   "yard",   "mile",    "acre",    "ounce", "pound",  "ton",  "pint",
      "quart",  "gallon", "percent", "caliber", "story", "micron", "bit",  "mg",
      "mcg",    "ml",     "cc",      "mm",      "cm",    "km",     "kg"};
  if (Lists(kOthers, word)) return true;
  const auto prefix = std::ranges::find_if(
      kMetricPrefixes, [word](std::string_view start) { return word.starts_with(start); });
  if (prefix != kMetricPrefixes.end()) word.remove_prefix(prefix->size());
  return Lists(kMetric, word);
}

}  // namespace

std::string WordBefore(const TranState& state) {
  if (state.previous.IsParagraph()) return {};  // its text is a label
  const std::string& text = state.previous.text;
  return ToLowerCase(std::string_view(text).substr(text.rfind(' ') + 1));
}

DatePlace PlaceOfNumber(const TranState& state, const CTranEntry& next) {
  const bool is_open = state.date == DatePlace::kNone || state.date == DatePlace::kBehindOther ||
                       state.date == DatePlace::kBehindOpenEvent;
  if (state.question == Question::kAnswersHour && is_open) return DatePlace::kBeforeHour;
  // "How fast?" "At one ten.", but "at one ten he left" and "how fast were you going at one ten"
  const bool ends = next.code == TranCode::kTerminalMark || next.IsParagraph() || next.text == ",";
  const bool names_amount =
      AwaitsAmount(state.question) && state.question != Question::kAsksAmount &&
      state.date == DatePlace::kBeforeHourOrAmount && (ends || WordBefore(state) != "at");
  return names_amount ? DatePlace::kNone : state.date;
}

bool IsName(const CTranEntry& unit) {
  const std::string& text = unit.text;
  return unit.code == TranCode::kText && !text.empty() && IsUpperLetter(text.front()) &&
         text != "I" && !text.starts_with("I'") && !text.starts_with("I ");
}

bool NamesMeasure(const CTranEntry& unit) {
  if (unit.code == TranCode::kPluralMeasure || unit.code == TranCode::kSingularMeasure) return true;
  const std::string_view word = FirstWord(unit.text);
  return IsUnitOfMeasure(word) ||
         (word.ends_with('s') && IsUnitOfMeasure(word.substr(0, word.size() - 1)));
}

bool NamesTime(const CTranEntry& unit) {
  return IsAmong(FirstWord(unit.text), " seconds minutes hours days weeks months years ");
}

bool NamesSeveral(const CTranEntry& unit) {
  static constexpr std::array<std::string_view, 9> kWithoutEnding = {
      "people", "men", "women", "children", "police", "percent", "feet", "square", "cubic"};
  if (unit.code == TranCode::kPluralMeasure || unit.code == TranCode::kSingularMeasure) return true;
  if (unit.code != TranCode::kText) return false;
  const std::string_view word = FirstWord(unit.text);
  if (Lists(kWithoutEnding, word)) return true;
  if (word.size() < 4 || IsUpperLetter(word.front()) || !word.ends_with('s')) return false;
  static constexpr std::array<std::string_view, 4> kSingular = {"ss", "'s", "is",
                                                                "us"};  // "crisis"
  if (Lists(kSingular, word.substr(word.size() - 2))) return false;
  const int word_class = GuessWordClass(word);
  return word_class == kUnknownClass || (word_class < kStatementEdge && (word_class & kNoun) != 0);
}

Counted WhatIsCounted(const Amount& amount, const CTranEntry& next, const TranState& state) {
  if (GetLanguageRules().language != kEnglish) return Counted::kNothing;
  if (amount.currency >= 0) {
    const bool is_size = state.singular_currency && !next.IsNumber();
    return is_size ? Counted::kSize : Counted::kMeasure;
  }
  if (next.code == TranCode::kSingularMeasure) return Counted::kSize;
  if (next.code == TranCode::kPluralMeasure) return Counted::kMeasure;
  if (next.code != TranCode::kText) return Counted::kNothing;
  const std::string_view word = FirstWord(next.text);
  // "we waited about ten hours"
  const bool is_long = state.date == DatePlace::kBeforeHourOrYear &&
                       IsAmong(WordBefore(state), " after about around approximately ");
  const bool may_be_hour = MayBeBeforeHour(state.date) && !is_long;
  // "at 2030 hours", but "at five two hours later"
  constexpr std::size_t kDigitsOfHour = 4;
  const bool has_all_digits = amount.Digits().size() == kDigitsOfHour;
  if (IsAmong(word, " hour hours ") && may_be_hour && has_all_digits) return Counted::kNothing;
  if (IsUnitOfMeasure(word) || word.starts_with("wheeler")) return Counted::kSize;
  if (IsAmong(word, " square cubic ")) return Counted::kMeasure;
  if (word.ends_with('s') && IsUnitOfMeasure(word.substr(0, word.size() - 1))) {
    return Counted::kMeasure;
  }
  return NamesSeveral(next) || word == "of" ? Counted::kThings : Counted::kNothing;
}

bool NamesNumbers(const CTranEntry& unit) {
  const std::string_view word = unit.text;
  return unit.code == TranCode::kText && word.size() > 2 && word.ends_with('s') &&
         word != "seconds" && !IsDigitChar(word.front()) &&
         ValueOfWords(word.substr(0, word.size() - 1)) > 0;
}

bool IsRate(const CTranEntry& next) {
  return next.code == TranCode::kArticleConflict ||
         IsAmong(FirstWord(next.text), " a an per each apiece plus total ");
}

bool IsSaidAmount(std::string_view number, const CTranEntry& next, const TranState& state) {
  const NumberReading reading = ReadNumber(number);
  if (reading.amounts.empty()) return false;
  const bool follows_amount =
      state.last_number == NumberSense::kAmount && IsAmong(WordBefore(state), " and or to by ") &&
      (state.date == DatePlace::kWithinEstimate || state.date == DatePlace::kBehindCode);
  return follows_amount || IsRate(next) || AwaitsAmount(state.question) ||
         WhatIsCounted(reading.amounts[0], next, state) != Counted::kNothing;
}

bool IsSurelyCounted(std::string_view number, const CTranEntry& next) {
  if (next.code != TranCode::kText) return false;
  const std::string_view word = FirstWord(next.text);
  if (number == "one") return NamesMeasure(next) || IsAmong(word, " time word more ");
  return (word.ends_with('s') && NamesMeasure(next)) ||
         IsAmong(word, " people men women children times words more ");
}

bool BearsLabel(const CTranEntry& next, const TranState& state) {
  return state.number_style == CNumStr::kNumerals && NamesSeveral(next) && !NamesMeasure(next) &&
         !IsAmong(FirstWord(next.text), " times more ");
}

bool IsBehindNoun(const TranState& state) {
  constexpr std::size_t kShortestPlural = 5;
  std::string word = WordBefore(state);
  if (word.size() >= kShortestPlural && word.ends_with('s')) word.pop_back();
  return GuessWordClass(word) == kNoun;
}

bool IsBehindName(const TranState& state) {
  if (state.previous.IsParagraph()) return false;
  const std::string_view word = LastWord(state.previous.text);
  return !word.empty() && IsUpperLetter(word.front()) &&
         GuessWordClass(ToLowerCase(word)) == kUnknownClass;
}

bool IsBehindNumberedThing(const TranState& state) {
  return IsAnswerTo(Question::kAnswersCode, state) ||
         IsAmong(
             WordBefore(state),
             " highway interstate freeway route flight unit engine channel cell room suite "
             "apartment exit exhibit section check number form tab model invoice bates item "
             "photo image frame clip camera file box entry bill rule statute permit parcel receipt "
             "post psalm ward courtroom ");
}

bool IsBehindCodeName(const TranState& state) {
  return state.date == DatePlace::kBehindCode || IsBehindNumberedThing(state);
}

bool BearsDigits(const TranState& state) {
  return IsBehindCodeName(state) ||
         (IsBehindNoun(state) && !IsAmong(WordBefore(state), " score vote count record lead "));
}

}  // namespace quorvex
