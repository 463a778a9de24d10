#include "translation/text/said_quantities.h"

#include <algorithm>
#include <array>
#include <numeric>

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

std::string_view FirstWord(std::string_view text) { return text.substr(0, text.find(' ')); }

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

enum class Counted {
  kNothing,
  kThings,   ///< "people", "of them"
  kMeasure,  ///< "dollars", "miles"
  kSize,     ///< "dollar" and "mile" in front of the things that have this size
};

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
  if (word == "hours" && may_be_hour && has_all_digits) return Counted::kNothing;
  if (IsUnitOfMeasure(word) || word.starts_with("wheeler")) return Counted::kSize;
  if (IsAmong(word, " square cubic ")) return Counted::kMeasure;
  if (word.ends_with('s') && IsUnitOfMeasure(word.substr(0, word.size() - 1))) {
    return Counted::kMeasure;
  }
  return NamesSeveral(next) || word == "of" ? Counted::kThings : Counted::kNothing;
}

/// One of the numbers in a row.
struct Part {
  explicit Part(std::string_view text) : value(ValueOfWords(text)), count(value) {
    constexpr BigNumber kLowestMagnitude = 100;
    std::vector<std::string> words = SplitString(text, ' ');
    if (words.size() > 1 && FindCurrency(words.back()) >= 0) words.pop_back();
    const BigNumber unit = ValueOfWords(words.back());
    if (words.size() > 1 && unit >= kLowestMagnitude) count = value / unit;
  }

  bool HasMagnitude() const { return count != value; }
  bool IsDigit() const { return value < 10; }
  bool IsRoundTen() const { return value >= 10 && value < 100 && value % 10 == 0; }

  BigNumber value;
  BigNumber count;  ///< of "five hundred" the five
};

/// "two, three", "ten, fifteen", "four, five hundred", but not "sixteen thirty"
bool IsGuess(const Part& low, const Part& high) {
  constexpr BigNumber kSmall = 10, kNear = 4;
  const BigNumber least = high.HasMagnitude() && !low.HasMagnitude() ? low.value : low.count;
  const bool are_rounded = least % 5 == 0 && high.count % 5 == 0;
  return least != 0 && least < high.count && high.count <= 2 * least &&
         (least <= kSmall || are_rounded || high.count - least <= kNear);
}

/// "two thousand twelve thirteen", "nineteen ninety eight ninety nine"
bool AreYears(const Part& first, const Part& second) {
  return MayBeYear(DigitsOf(first.value), DatePlace::kBeforeYear) &&
         second.value == first.value % 100 + 1;
}

/// "room", "units"
bool IsBehindNoun(const TranState& state) {
  constexpr std::size_t kShortestPlural = 5;
  std::string word = WordBefore(state);
  if (word.size() >= kShortestPlural && word.ends_with('s')) word.pop_back();
  return GuessWordClass(word) == kNoun;
}

/// "Interstate", but not the "Around" that begins a sentence.
bool IsBehindName(const TranState& state) {
  const std::string& text = state.previous.text;
  const auto last = text.rfind(' ') + 1;
  return last < text.size() && IsUpperLetter(text[last]) &&
         GuessWordClass(WordBefore(state)) == kUnknownClass;
}

/// "unit five six" and "Highway five two", but not "the motion passed five two" and "copy, ten
/// four"
bool BearsDigits(const TranState& state) {
  const std::string before = WordBefore(state);
  return state.date == DatePlace::kBehindCode ||
         IsAmong(before, " highway interstate freeway route flight unit engine channel cell ") ||
         (IsBehindNoun(state) && !IsAmong(before, " score vote count record lead "));
}

/// "seventeen fifty an hour", "two fifty each"
bool IsRate(const CTranEntry& next) {
  return next.code == TranCode::kArticleConflict ||
         IsAmong(FirstWord(next.text), " a an per each apiece ");
}

/// Whether nothing tells if "two fifty" is an hour, a sum with cents or a number of hundreds. Such
/// a pair stays as it was said, since each other form may be wrong. Later words may tell more.
bool IsUnclear(const Part& low, const Part& high, const CTranEntry& next, const TranState& state) {
  constexpr BigNumber kTen = 10, kHundred = 100, kLastHour = 12, kLastMinute = 59;
  const bool is_pair = low.value < kHundred && high.value >= kTen && high.value < kHundred;
  if (!is_pair || state.number_style != CNumStr::kByRange || IsAmong(next.text, " over by ")) {
    return false;
  }
  if (IsRate(next)) return !IsBehindNoun(state);
  if (state.date == DatePlace::kBehindSum) return true;
  if (state.topic == SentenceTopic::kPrice) return low.value != 1;
  const bool is_year =
      MayBeYear(DigitsOf(low.value * kHundred + high.value), DatePlace::kBeforeYear);
  if (is_year || state.topic == SentenceTopic::kAmount) return false;
  switch (state.date) {
    case DatePlace::kBehindCode:
    case DatePlace::kBehindMeasure:
    case DatePlace::kBehindMonth:
    case DatePlace::kBehindDay:
    case DatePlace::kBeforeYear:
      return false;
    case DatePlace::kNone:
    case DatePlace::kBehindDayName:
    case DatePlace::kWithinEstimate:
      return true;
    default:
      break;
  }
  const std::string before = WordBefore(state);
  // "a two fifteen appointment", but "a 737" and "my 1099"
  const bool may_be_hour =
      low.value <= kLastHour && high.value <= kLastMinute && high.value % 5 == 0;
  if (IsAmong(before, " a an the my your his her our their this that ")) return may_be_hour;
  return !IsBehindNoun(state) && !IsBehindName(state) &&
         !IsAmong(before, " by over under above below of than ");
}

/// "I paid one twenty nine ninety nine"
bool HasCents(const std::vector<Part>& parts, const CTranEntry& next, const TranState& state) {
  const bool is_sum = state.date == DatePlace::kBehindSum || state.topic == SentenceTopic::kPrice ||
                      state.date == DatePlace::kBehindOpenEvent ||
                      (IsRate(next) && !IsBehindNoun(state));
  constexpr std::size_t kMostParts = 4;  // "one oh nine fifty"
  const BigNumber cents = parts.back().value;
  return is_sum && parts.size() <= kMostParts && parts[0].value != 0 && cents >= 10 && cents < 100;
}

/// "Four nine twenty one" alone may be a date, and so it may in "on or about".
bool MayAnswerWhen(const std::vector<Part>& parts, const TranState& state) {
  constexpr BigNumber kLastMonth = 12, kLastDay = 31;
  constexpr std::size_t kFewest = 3, kMost = 4;
  const bool may_be_date = state.date == DatePlace::kNone || WordBefore(state) == "about";
  return may_be_date && parts.size() >= kFewest && parts.size() <= kMost && parts[0].value != 0 &&
         parts[0].value <= kLastMonth && parts[1].value <= kLastDay && !parts.back().IsDigit();
}

/// What a pair is without a word for what is counted. Few are guesses then: others may be an hour,
/// a year, a code or a house number.
SaidRow::Kind KindOfPair(const Part& low, const Part& high, const CTranEntry& next,
                         const TranState& state) {
  constexpr BigNumber kHighestCounted = 10;
  constexpr BigNumber kLastCentury = 20;
  if (AreYears(low, high)) return SaidRow::kYears;
  constexpr BigNumber kHours = 24, kDays = 7;
  if (low.value == kHours && high.value == kDays && !IsBehindNoun(state)) return SaidRow::kUnclear;
  // "I paid nineteen five", "he weighed six four"
  const bool is_sum =
      state.date == DatePlace::kBehindSum || state.date == DatePlace::kBehindMeasure;
  if (high.IsDigit() && is_sum && !IsGuess(low, high)) return SaidRow::kUnclear;
  if (high.IsDigit() && IsGuess(low, high)) return SaidRow::kCount;
  if (IsName(next)) return SaidRow::kOneNumber;  // "forty fifty Elm Street"
  if (high.IsDigit()) return BearsDigits(state) ? SaidRow::kOneNumber : SaidRow::kUnclear;
  const bool are_tens = low.IsRoundTen() && high.IsRoundTen();
  if (are_tens && low.value + high.value == 100) return SaidRow::kShares;
  // "at six ten"
  constexpr BigNumber kLastHour = 12, kFirstFullMinute = 10;
  const bool is_hour = MayBeBeforeHour(PlaceOfNumber(state)) && low.value <= kLastHour &&
                       high.value >= kFirstFullMinute && !high.HasMagnitude();
  const bool may_be_price =
      state.topic == SentenceTopic::kPrice && state.date != DatePlace::kBeforeHour;
  if (is_hour && !IsRate(next) && !may_be_price) return SaidRow::kOneNumber;
  const SaidRow::Kind other =
      IsUnclear(low, high, next, state) ? SaidRow::kUnclear : SaidRow::kOneNumber;
  if (!IsGuess(low, high) || IsRate(next)) return other;
  // "thirty five thirty six", but "nineteen twenty" is a year.
  const bool is_next =
      high.value == low.value + 1 && low.value != kLastCentury - 1 && low.value != kLastCentury;
  // "sixty sixty five"
  const bool are_fives = low.IsRoundTen() && high.value == low.value + 5;
  const bool is_numbered = IsBehindNoun(state);  // "room sixty sixty five"
  // "it was five ten": minutes, dollars, inches or a guess
  if (high.value == kHighestCounted) return is_numbered ? SaidRow::kOneNumber : SaidRow::kCount;
  const bool is_guess = high.HasMagnitude() || (is_next && !is_numbered) ||
                        ((are_tens || (are_fives && !is_numbered)) && low.value > kLastCentury);
  return is_guess ? SaidRow::kEstimate : other;
}

bool AreFeetAndInches(const Part& feet, const Part& inches) {
  constexpr BigNumber kFewestFeet = 4, kMostFeet = 7, kMostInches = 11;
  return feet.value >= kFewestFeet && feet.value <= kMostFeet && inches.value >= 1 &&
         inches.value <= kMostInches;
}

/// Behind "a" there is one thing only: "a two fifty dollar fee", "a forty, fifty-pound box".
bool IsBehindArticle(const TranState& state) {
  const std::string word = WordBefore(state);
  return word == "a" || word == "an";
}

/// "He was about five ten five eleven", "a man, five eleven", "a six two man"
bool AreHeights(const std::vector<Part>& parts, const TranState& state) {
  if (parts.size() % 2 != 0) return false;
  for (std::size_t i = 0; i < parts.size(); i += 2) {
    if (!AreFeetAndInches(parts[i], parts[i + 1])) return false;
  }
  return IsBehindBe(state.date) || WordBefore(state) == "," || IsBehindArticle(state);
}

/// "two fifty", "ten fifty" and "one fifty thousand" are said without their hundred. Nobody says
/// "thirty hundred".
bool LeavesHundredOut(const Part& first, const Part& second) {
  const bool may_count_hundreds = first.value < 20 || (first.value < 100 && !first.IsRoundTen());
  return may_count_hundreds && second.count >= 10 && second.count < 100;
}

/// Of "eight hundred five five five" the end of the "eight hundred"; npos for other numbers.
std::size_t FindDigitsBehindHundred(std::string_view words, const std::vector<DigitGroup>& groups) {
  constexpr std::size_t kFewestDigits = 3;
  const std::string& hundred = GetLanguageRules().numbers.words[NumberRules::kHundred];
  const auto is_digit = [](const DigitGroup& group) { return group.digits.size() == 1; };
  const bool are_read_out = groups.size() > kFewestDigits && groups[0].digits.ends_with("00") &&
                            std::all_of(groups.begin() + 1, groups.end(), is_digit);
  const std::size_t start = are_read_out ? words.find(hundred) : words.npos;
  return start == words.npos ? start : start + hundred.size();
}

/// "twelve packs", which are things of this size
bool IsPackSize(const Part& size, const CTranEntry& next) {
  static constexpr std::array<BigNumber, 4> kSizes = {12, 18, 24, 30};
  return IsAmong(FirstWord(next.text), " pack packs ") &&
         std::ranges::find(kSizes, size.value) != kSizes.end();
}

/// Whether the last number of a row is one by itself: in "two fifty dollar bills" there are two.
bool StandsAlone(const Part& before, const Part& last, Counted counted, const CTranEntry& next,
                 const TranState& state) {
  if (before.value == 0 || last.value == 0) return false;
  switch (counted) {
    case Counted::kSize:
      return !LeavesHundredOut(before, last) || !IsBehindArticle(state);
    case Counted::kMeasure:
      return !LeavesHundredOut(before, last);
    case Counted::kThings:
      return last.IsDigit() || IsPackSize(last, next);
    default:
      return false;
  }
}

std::vector<std::string> JoinPairs(const std::vector<std::string>& numbers) {
  std::vector<std::string> pairs;
  for (std::size_t i = 0; i < numbers.size(); i += 2) {
    pairs.push_back(numbers[i] + ' ' + numbers[i + 1]);
  }
  return pairs;
}

bool AreDigits(std::string_view word) {
  return !word.empty() && std::ranges::all_of(word, IsDigitChar);
}

/// "nine", "oh"
bool IsSaidDigit(const std::string& number) {
  return !IsDigitChar(number.front()) && number.find(' ') == number.npos && Part(number).IsDigit();
}

/// A row of whole numbers without decimals or order.
bool IsPlainRow(const NumberReading& reading) {
  return reading.amounts.size() == 1 && !reading.is_ordinal && reading.is_whole &&
         reading.amounts[0].groups.size() > 1;
}

/// "man" and "time", of which there is one
bool NamesThing(const CTranEntry& next) {
  const std::string_view word = FirstWord(next.text);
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
  if (bears_number || state.date == DatePlace::kBehindMonth) return true;
  return digits.size() >= kFewestDigits && !digits.ends_with("00");
}

/// Of "nine one one five times" the end of the "nine one one". Amounts are read out as well, and so
/// are names: "the odometer read four five two one miles", "flight one two one five passengers".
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
                             IsGuess(Part(*(end - 1)), Part(*end));
  if (ends_in_guess) --end;
  const auto count = static_cast<std::size_t>(end - numbers.begin());
  if (count < kFewestDigits || ValueOfWords(*end) == 0) return words.npos;
  return std::accumulate(
      numbers.begin(), end, count - 1,
      [](std::size_t size, const std::string& word) { return size + word.size(); });
}

/// "one two three times"
bool CountsUp(const std::vector<Part>& parts) {
  const auto leaps = [](const Part& low, const Part& high) { return high.value != low.value + 1; };
  return parts[0].value != 0 && std::ranges::adjacent_find(parts, leaps) == parts.end();
}

/// "after nine eleven", but not "at nine eleven"
bool IsDayOfAttacks(const Part& month, const Part& day, const TranState& state) {
  constexpr BigNumber kMonth = 9, kDay = 11;
  return month.value == kMonth && day.value == kDay &&
         (!MayBeBeforeHour(PlaceOfNumber(state)) ||
          IsAmong(WordBefore(state), " before after until till "));
}

SaidRow::Kind KindOfRow(const std::vector<Part>& parts, const Amount& amount,
                        const CTranEntry& next, const TranState& state) {
  const Part& before = parts[parts.size() - 2];
  const Part& last = parts.back();
  const bool is_pair = parts.size() == 2;
  const Counted counted = WhatIsCounted(amount, next, state);
  // "two oh five", "five five five"
  if (!is_pair && std::ranges::all_of(parts, &Part::IsDigit)) {
    const bool is_guess = counted == Counted::kThings && CountsUp(parts) && !BearsDigits(state) &&
                          !IsBehindArticle(state) && WordBefore(state) != "the";
    return is_guess ? SaidRow::kEstimate : SaidRow::kOneNumber;
  }

  if (is_pair && IsDayOfAttacks(before, last, state)) return SaidRow::kUnclear;
  const auto falls = [](const Part& low, const Part& high) { return !IsGuess(low, high); };
  const bool is_guess = std::ranges::adjacent_find(parts, falls) == parts.end();
  // "the twenty twenty five elections", "the nineteen ninety two year end"
  const bool has_measure = counted == Counted::kMeasure || (counted == Counted::kSize && is_guess);
  if (!has_measure && MayBeYear(amount.Digits(), state.date)) return SaidRow::kOneNumber;
  if (counted == Counted::kNothing) {
    if (AreHeights(parts, state) && !IsName(next)) return SaidRow::kHeights;
    if (is_pair) return KindOfPair(before, last, next, state);
    return HasCents(parts, next, state) || MayAnswerWhen(parts, state) ? SaidRow::kUnclear
                                                                       : SaidRow::kOneNumber;
  }
  // "ten twenty dollar bills" may be ten of them.
  if (is_guess && (counted != Counted::kSize || IsBehindArticle(state))) return SaidRow::kEstimate;
  return StandsAlone(before, last, counted, next, state) ? SaidRow::kCount : SaidRow::kOneNumber;
}

}  // namespace

std::string WordBefore(const TranState& state) {
  const std::string& text = state.previous.text;
  return ToLowerCase(std::string_view(text).substr(text.rfind(' ') + 1));
}

DatePlace PlaceOfNumber(const TranState& state) {
  const bool is_open = state.date == DatePlace::kNone || state.date == DatePlace::kBehindOther ||
                       state.date == DatePlace::kBehindOpenEvent;
  const bool names_hour = state.topic == SentenceTopic::kAnswersHour && is_open;
  return names_hour ? DatePlace::kBeforeHour : state.date;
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

bool NamesSeveral(const CTranEntry& unit) {
  static constexpr std::array<std::string_view, 7> kWithoutEnding = {
      "people", "men", "women", "children", "police", "percent", "feet"};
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

bool IsHeight(std::string_view words) {
  const std::vector<std::string> said = SplitString(words, ' ');
  return said.size() == 2 && AreFeetAndInches(Part(said[0]), Part(said[1]));
}

bool MakeEstimate(std::string_view low, std::string_view high) {
  return IsGuess(Part(low), Part(high));
}

std::string JoinDigits(std::string_view words) {
  std::string joined;
  bool was_digit = false;
  for (const std::string& word : SplitString(words, ' ')) {
    const bool is_digit = word.size() == 1 && AreDigits(word);
    if (!joined.empty() && !(was_digit && is_digit)) joined += ' ';
    joined += word;
    was_digit = is_digit;
  }
  return joined;
}

std::size_t FindEndOfCode(std::string_view words, const CTranEntry& next, const TranState& state) {
  const NumberReading reading = ReadNumber(words);
  const auto blank = words.find(' ');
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
  if (!AreDigits(first)) return FindEndOfReadOutCode(words, counted, state);
  return IsWrittenCode(first, rest, next, state) ? blank : words.npos;
}

SaidRow SplitRow(std::string_view said, const CTranEntry& next, const TranState& state) {
  const std::string words = JoinDigits(said);
  const NumberReading reading = ReadNumber(words);
  if (!IsPlainRow(reading)) return {};
  const Amount& amount = reading.amounts[0];
  const auto from_words = std::ranges::count_if(amount.groups, &DigitGroup::from_words);
  if (from_words == 0) return {};
  // Digits are an hour or a code unless something is counted.
  const bool has_digits = from_words != std::ssize(amount.groups);
  if (has_digits && WhatIsCounted(amount, next, state) == Counted::kNothing) return {};
  const auto has_zero_in_front = [](const DigitGroup& group) {
    return !group.from_words && group.digits.starts_with('0');
  };
  if (std::ranges::any_of(amount.groups, has_zero_in_front)) return {};  // "two 0 5 pounds"

  std::size_t cut = FindDigitsBehindHundred(words, amount.groups);
  SaidRow row{SaidRow::kCount, {}};
  if (cut == words.npos) {
    row.numbers = SplitGroups(words);
    row.kind = KindOfRow({row.numbers.begin(), row.numbers.end()}, amount, next, state);
    if (has_digits && row.kind == SaidRow::kUnclear) return {};  // "nine 1 1 calls"
    if (row.kind == SaidRow::kHeights) row.numbers = JoinPairs(row.numbers);
    if (row.kind != SaidRow::kCount) return row;
    cut = words.size() - row.numbers.back().size() - 1;
  }
  row.numbers = {words.substr(0, cut), words.substr(cut + 1)};
  return row;
}

SaidRow SplitHours(std::string_view words) {
  if (std::ranges::any_of(words, IsDigitChar)) return {};  // "1 2 30 a.m." is half past twelve
  const std::vector<std::string> texts = SplitGroups(words);
  const std::vector<Part> parts(texts.begin(), texts.end());
  const auto is_quarter = [&](std::size_t i) {
    const BigNumber minutes = parts[i].value;
    return minutes == 15 || minutes == 30 || minutes == 45;
  };
  const auto follows = [&](std::size_t i, bool may_be_same) {
    const BigNumber hour = parts[0].value;
    return hour >= 1 && hour <= 12 &&
           (parts[i].value == hour % 12 + 1 || (may_be_same && parts[i].value == hour));
  };
  std::size_t second = 0;
  if (parts.size() == 3 && is_quarter(2) && follows(1, true)) second = 1;
  if (parts.size() == 3 && is_quarter(1) && follows(2, false)) second = 2;
  if (parts.size() == 4 && is_quarter(1) && is_quarter(3) && follows(2, true)) second = 2;
  if (second == 0) return {};
  const std::size_t cut = texts[0].size() + (second == 2 ? texts[1].size() + 1 : 0);
  return {SaidRow::kHours, {std::string(words.substr(0, cut)), std::string(words.substr(cut + 1))}};
}

}  // namespace quorvex
