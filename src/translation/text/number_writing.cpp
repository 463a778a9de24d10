#include "translation/text/number_writing.h"

#include <algorithm>
#include <array>
#include <vector>

#include "core/language/language_rules.h"
#include "core/numbers/num_str.h"
#include "core/numbers/number_forms.h"
#include "core/numbers/number_reader.h"
#include "core/numbers/number_words.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"
#include "translation/text/said_codes.h"
#include "translation/text/said_quantities.h"
#include "translation/text/said_rows.h"

namespace quorvex {

namespace {

constexpr int kNone = CTranEntry::kNoNumberFormat;

bool BeginsSentence(const TranState& state) {
  return state.sentence_begins || state.previous.separator == "  " || state.previous.IsParagraph();
}

/// Whether the words are a day with its year in one breath: "March fifteen, two thousand nine".
bool IsDayWithYear(std::string_view words, const TranState& state) {
  if (!IsBehindMonth(state.date)) return false;
  const NumberReading reading = ReadNumber(words);
  if (reading.amounts.size() != 1 || !reading.amounts[0].decimals.empty()) return false;
  const DayAndYear date = SplitDayAndYear(reading.amounts[0].groups);
  constexpr int kLastDay = 31, kFirstYear = 1500, kLastYear = 2099;
  const int year = StringToInt(date.year);
  return !date.day.empty() && StringToInt(date.day) <= kLastDay && date.year.size() == 4 &&
         year >= kFirstYear && year <= kLastYear;
}

/// Whether text right beside a number is bound to it: a mark as in "9:30" and "5-A", also in one
/// entry with what follows it, the letters of "3rd", the digits before a power or the tied space of
/// "No. 5". Marks of the sentence aren't bound to it, nor is "'s".
bool IsBond(std::string_view text) {
  if (text.starts_with('^')) text.remove_prefix(1);
  constexpr std::string_view kMarks = "-/:.,'%&+#$*=";
  if (text.empty()) return false;
  const char first = text.front();
  const bool is_mark = text.size() == 1 || IsDigitChar(text[1]) ||    // ":00", ",000"
                       (text.size() == 2 && IsUpperLetter(text[1]));  // "-A"
  return IsLetter(first) || IsDigitChar(first) ||
         (is_mark && (first == kTieSpace || kMarks.find(first) != std::string::npos));
}

/// Whether this is a command that takes a space away: "L", "{^}", "5".
bool IsSpaceDeleted(const CTranEntry& unit) {
  return unit.code == TranCode::kCommaMark && unit.text.empty();
}

/// Whether this is a bracket of "Rule 4(b)(6)", which has no blank on either side.
bool IsBracketOfRule(const CTranEntry& unit) {
  return unit.text == "(" && !unit.space_before && !unit.space_after;
}

bool IsBoundTo(const CTranEntry& next) {
  if (next.IsParagraph()) return false;  // its text is the name of whoever speaks next
  const bool joins_both = !next.space_before && !next.space_after;
  const bool is_suffix = next.code == TranCode::kSuffix && next.text != "^.";
  return IsSpaceDeleted(next) || IsBracketOfRule(next) ||
         ((joins_both || is_suffix) && IsBond(next.text));
}

/// Digits that are bound to something stay digits: "twond" is no word. Numbers that were said in
/// words become digits beside marks that only numbers have, such as ":" and "%".
bool StaysInDigits(const CNumStr& number, const CTranEntry& next, const TranState& state) {
  const CTranEntry& previous = state.previous;
  // "Section 340.5 (c) (3)"
  const bool is_part_of_code =
      state.date == DatePlace::kBehindCode && previous.text == "(" && next.text == ")";
  const bool ends_in_hyphen = previous.text.ends_with('-') && !previous.space_after;
  const bool is_joined = ends_in_hyphen || (next.text == "-" && !next.space_before);
  if (is_part_of_code || (is_joined && IsBehindCodeName(state))) return true;  // "I-5"
  const bool is_bound_before =
      !previous.IsParagraph() && !previous.space_after && previous.separator.empty() &&
      (IsBond(previous.text) || IsSpaceDeleted(previous) || IsBracketOfRule(previous));
  if (number.IsBareDigits()) {
    const bool are_feet = next.text == "'" && !next.space_before;  // "6' tall"
    return is_bound_before || IsBoundTo(next) || are_feet || IsDayOfMonth(next) ||
           IsBehindMonth(state.date);
  }
  const auto belongs_to_numbers = [](std::string_view text) {
    return text.find_first_of(":/%0123456789") != std::string_view::npos;
  };
  return (is_bound_before && belongs_to_numbers(previous.text)) ||
         (IsBoundTo(next) && belongs_to_numbers(next.text));
}

/// "5 feet 4", "5 foot 11"
bool AreInches(const CNumStr& number, const CTranEntry& next, const TranState& state) {
  constexpr BigNumber kMost = 11;
  const std::string& foot = state.previous.text;
  const bool has_feet = (foot == "foot" && state.hyphen_behind_number) || foot == "feet";
  return has_feet && GetLanguageRules().language == kEnglish && !NamesSeveral(next) &&
         ValueOf(number.digits()) <= kMost;
}

/// "I charted it at sixteen hundred", "by sixteen hundred he was stable", but "it was valued at
/// sixteen hundred"
bool IsMilitaryHour(const CNumStr& number, const CTranEntry& next, const TranState& state) {
  constexpr BigNumber kFirst = 1300, kLast = 2300;
  const BigNumber value = ValueOf(number.digits()).value_or(0);
  const bool names_hour = state.question == Question::kAnswersHour ||
                          IsAmong(WordBefore(state), " at by until till before after ");
  return value >= kFirst && value <= kLast && names_hour &&
         MayBeBeforeHour(PlaceOfNumber(state, next)) && !IsOfAmounts(state.topic) &&
         !NamesSeveral(next) && !NamesMeasure(next) && !IsRate(next);
}

/// "sixteen hundred Main Street", "room eleven hundred", "the eleven hundred block", "at fourteen
/// hundred hours", "two thousand five Elm Street", but "two thousand Main employees" and "two
/// thousand fifty Americans"
bool IsPlaceOrHour(const CNumStr& number, std::string_view words, const CTranEntry& next,
                   const TranState& state) {
  const NumberRules& rules = GetLanguageRules().numbers;
  constexpr std::size_t kFewestDigits = 4, kMostDigits = 5;
  const std::size_t size = number.digits().size();
  if (size < kFewestDigits || size > kMostDigits || number.IsBareDigits()) return false;
  if (IsBehindNumberedThing(state) && !NamesSeveral(next)) return true;
  // "a two thousand Chevy", "the two thousand Olympics"
  if (number.digits() == "2000" && IsName(next) && !CountsPeople(next.text) &&
      IsAmong(WordBefore(state), " a the my your his her our their ")) {
    return true;
  }
  if (words.ends_with(rules.words[NumberRules::kHundred])) {
    return IsName(next) || next.text == "block" || IsBehindName(state) ||
           (IsAmong(next.text, " hour hours ") && MayBeBeforeHour(state.date)) ||
           IsMilitaryHour(number, next, state);
  }
  return IsName(next) && !number.digits().ends_with("00") && !next.text.ends_with('s');
}

/// "in March ten, in April twelve", where "April 12" would be a day
bool LooksLikeDay(const CNumStr& number, const CTranEntry& next, const TranState& state) {
  constexpr BigNumber kLastDay = 31;
  return state.date == DatePlace::kWithinMonth && !number.IsBareDigits() && !NamesSeveral(next) &&
         !NamesMeasure(next) && ValueOf(number.digits()) <= kLastDay;
}

/// "on March five", but "on March two men came"
bool IsDay(const CNumStr& number, const CTranEntry& next, const TranState& state) {
  constexpr BigNumber kLastDay = 31;
  const BigNumber day = ValueOf(number.digits()).value_or(0);
  return state.date == DatePlace::kBehindMonth && number.kind != NumberRules::kOrdinal && day > 0 &&
         day <= kLastDay && next.text != "of" && !NamesSeveral(next) && !NamesMeasure(next);
}

/// The form of a number for which none was asked.
int ChooseForm(const CNumStr& number, const NumberSettings& numbers) {
  if (number.kind == NumberRules::kMoney) return CNumStr::kMoney;
  if (number.kind == NumberRules::kOrdinal) return CNumStr::kOrdinal;
  const std::string& digits = number.digits();
  if (digits.empty()) return CNumStr::kQuantity;
  if (digits.size() >= numbers.digit_rules.size()) return CNumStr::kGeneric;
  // Years, street numbers and codes stay as they were written: "2004", "007".
  constexpr std::size_t kLongestUngrouped = 3;
  const bool is_code =
      number.IsBareDigits() && number.style != CNumStr::kWrittenOut &&
      (digits.size() > kLongestUngrouped || (digits.size() > 1 && digits[0] == '0'));
  const int form = numbers.digit_rules[digits.size()];
  return form == CNumStr::kQuantity && is_code ? CNumStr::kGeneric : form;
}

/// "eight hundred five five five one two one two"
bool IsTelephoneNumber(std::string_view words) {
  constexpr std::size_t kLocalDigits = 7;
  const NumberReading reading = ReadNumber(words);
  if (reading.amounts.size() != 1 || !reading.amounts[0].decimals.empty()) return false;
  std::vector<DigitGroup> groups = reading.amounts[0].groups;
  if (groups.size() == kLocalDigits + 2 && groups[0].digits == "1") groups.erase(groups.begin());
  return groups.size() == kLocalDigits + 1 && groups[0].from_words &&
         groups[0].digits.size() == 3 && groups[0].digits.ends_with("00") &&
         std::all_of(groups.begin() + 1, groups.end(),
                     [](const DigitGroup& group) { return group.digits.size() == 1; });
}

/// Fits a form that was chosen for the number alone to the words around it.
int FitToContext(int form, const CNumStr& number, std::string_view words, const CTranEntry& next,
                 const TranState& state) {
  if (form == CNumStr::kTime && state.previous.text == ":") return CNumStr::kGeneric;
  if (form != CNumStr::kQuantity && form != CNumStr::kGeneric) return form;
  const bool in_words = number.style == CNumStr::kWrittenOut ||
                        (number.style == CNumStr::kByRange && number.IsInRange());
  if (!in_words && IsDayWithYear(words, state)) return CNumStr::kDayAndYear;
  if (StaysInDigits(number, next, state)) return CNumStr::kGeneric;
  if (number.style != CNumStr::kWrittenOut && AreInches(number, next, state)) {
    return CNumStr::kGeneric;
  }
  if (in_words) return form;
  if (IsTelephoneNumber(words)) return CNumStr::kPhone;
  // "he called from five oh three" names a place.
  const std::string before = WordBefore(state);
  const bool begins_no_range = before == "from" && !IsAmong(next.text, " to until till through ");
  if (IsSaidHour(words, PlaceOfNumber(state, next), next, before) && !begins_no_range) {
    return CNumStr::kTime;
  }
  const bool is_code = IsSaidYear(words, next, state) || IsPlaceOrHour(number, words, next, state);
  return is_code ? CNumStr::kGeneric : form;
}

/// Where the year ends that a larger number follows, or one in digits that counts something: "in
/// nineteen ninety | two hundred people", "in 19 92 | 2 men"; npos for other numbers.
std::size_t FindEndOfYear(std::string_view words, DatePlace place, const CTranEntry& next) {
  constexpr BigNumber kLowestMagnitude = 100;
  const auto count_groups = [](const NumberReading& reading) {
    return reading.amounts.size() == 1 ? reading.amounts[0].groups.size() : 0;
  };
  const std::string& link = GetLanguageRules().numbers.group_word;
  if (count_groups(ReadNumber(words)) < 2) return words.npos;
  for (auto blank = words.find(' '); blank != words.npos; blank = words.find(' ', blank + 1)) {
    const std::string_view start = words.substr(0, blank), rest = words.substr(blank + 1);
    if (rest.starts_with(link)) return words.npos;
    if (TakesGroupWord(rest.substr(0, rest.find(' ')))) continue;  // "twenty sixteen hundred"
    const NumberReading year = ReadNumber(start);
    if (count_groups(year) == 0 || !MayBeYear(year.amounts[0].Digits(), place)) continue;
    // "it fell by 19 36 47 points"
    const bool is_count = NamesSeveral(next) || FindCurrency(rest.substr(rest.rfind(' ') + 1)) >= 0;
    const bool is_surely_year =
        place != DatePlace::kBeforeYearOrAmount && place != DatePlace::kBeforeHourOrYear;
    // "in nineteen ninety two weeks later"
    const bool is_time = IsAmong(FirstWord(next.text), " years months weeks days hours minutes ");
    const bool begins_number =
        GoesOnInDigits(start, rest)
            ? is_count && is_surely_year
            : count_groups(ReadNumber(rest)) == 1 &&
                  (ValueOfWords(rest) >= kLowestMagnitude || (is_surely_year && is_time));
    if (begins_number) return blank;
  }
  return words.npos;
}

/// The " thousand" that "one hundred and two hundred thousand dollars" says for both; empty for
/// "five hundred and two thousand".
std::string FindSharedMagnitude(std::string_view low, std::string_view high) {
  constexpr BigNumber kLowestShared = 1000;
  std::vector<std::string> words = SplitString(high, ' ');
  if (FindCurrency(words.back()) >= 0) words.pop_back();
  const BigNumber magnitude = words.empty() ? 0 : ValueOfWords(words.back());
  const bool is_shared = magnitude >= kLowestShared &&
                         FindCurrency(low.substr(low.rfind(' ') + 1)) < 0 &&
                         ValueOfWords(low) < ValueOfWords(high) / magnitude;
  return is_shared ? ' ' + words.back() : std::string();
}

/// "two thousand" and "twenty ten"
bool AreYears(std::string_view low, std::string_view high) {
  const auto is_year = [](std::string_view words) {
    return MayBeYear(DigitsOf(ValueOfWords(words)), DatePlace::kBeforeYear);
  };
  return is_year(low) && is_year(high) && SplitGroups(high).size() == 2;
}

/// Both numbers of "between five hundred and two thousand", which would be one elsewhere. "Between
/// one hundred and fifty and two hundred" begins with one.
std::vector<SaidNumber> SplitBetween(std::string_view words, const CTranEntry& next) {
  const std::string link = ' ' + GetLanguageRules().numbers.group_word + ' ';
  const auto end = words.find(link);
  if (end == words.npos || next.code == TranCode::kGroupWord || next.text == "to") return {};
  const std::string_view low = words.substr(0, end), high = words.substr(end + link.size());
  if (ValueOfWords(low) >= ValueOfWords(high)) return {};
  if (SplitNumbers(words).size() > 1 && !AreYears(low, high)) return {};
  return {{"", std::string(low)}, {link, std::string(high)}};
}

/// "twenty five thousand dollars" with its numbers in words; what is counted stays as it was said.
std::string WriteInWords(std::string_view said) {
  const NumberRules& rules = GetLanguageRules().numbers;
  std::string text, count;
  const auto write = [&](std::string_view words) {
    if (!text.empty() && !words.empty()) text += ' ';
    text += words;
  };
  const auto write_count = [&] {
    CNumStr number(count);
    number.style = CNumStr::kWrittenOut;
    write(ValueOfWords(count) == 0 ? count : number.Convert(CNumStr::kQuantity));  // "oh"
    count.clear();
  };
  for (const std::string& word : SplitString(said, ' ')) {
    if (TakesGroupWord(word) || word == rules.group_word || word == rules.decimal_word) {
      write_count();
      write(word);
    } else {
      count += (count.empty() ? "" : " ") + word;
    }
  }
  write_count();
  return text;
}

/// The "$" that somebody has written in front of the number; empty when there is none.
std::string SignBefore(const CTranEntry& previous) {
  const bool joins = !previous.space_after && previous.separator.empty();
  const auto is_sign = [&](const CCurrency& currency) {
    return currency.symbol.substr(0, currency.symbol.find('^')) == previous.text;
  };
  return joins && std::ranges::any_of(GetLanguageRules().numbers.currencies, is_sign)
             ? previous.text
             : std::string();
}

/// "12 thousand 50 0" as "12 thousand 500": the number bar takes a stroke for every few digits.
std::string JoinBehindMagnitude(std::string_view words) {
  constexpr BigNumber kHundred = 100;
  std::string joined;
  std::size_t room = 0;  // for digits of the same amount
  bool goes_on = false;
  for (const std::string& word : SplitString(words, ' ')) {
    const bool is_digits = std::ranges::all_of(word, [](char c) { return IsDigitChar(c); });
    const bool joins = is_digits && goes_on && word.size() <= room;
    if (!joined.empty() && !joins) joined += ' ';
    joined += word;
    const BigNumber value = is_digits ? BigNumber(0) : ValueOfWords(word);
    if (!is_digits) room = value == kHundred ? 2 : value > kHundred ? 3 : 0;
    goes_on = is_digits && room > 0;
    room -= std::min(room, is_digits ? word.size() : 0);
  }
  return joined;
}

/// "four dollars seventy five", but not "four dollars seventy people"
bool HasUnnamedCents(std::string_view words, const CTranEntry& next) {
  const std::vector<SaidNumber> said = SplitNumbers(words);
  if (said.size() != 2 || said[1].before != " " || GetLanguageRules().language != kEnglish) {
    return false;
  }
  const BigNumber cents = ValueOfWords(said[1].text);
  return LastWord(said[0].text) == "dollars" && cents >= 10 && cents < 100 &&
         SplitGroups(said[1].text).size() == 1 && !ReadNumber(said[1].text).is_ordinal &&
         !NamesSeveral(next) && !NamesMeasure(next) && next.code != TranCode::kCurrencyWord;
}

/// Writes out the numbers that the held words make.
class HeldNumbers {
 public:
  HeldNumbers(const CTranEntry& next, const TranState& state, const UserSettings& settings)
      : next_(next), state_(state), settings_(settings), sign_(SignBefore(state.previous)) {}

  std::string Write(std::string_view held) {
    std::string amounts = JoinBehindMagnitude(held);
    if (HasUnnamedCents(amounts, next_)) amounts += " cents";
    std::string_view words = amounts;
    const bool is_open =
        state_.number_style == CNumStr::kByRange &&
        (state_.number_format == kNone || state_.number_format == CNumStr::kQuantity);
    if (std::string date = ReadDateInNumbers(words, next_, state_); is_open && !date.empty()) {
      first_form_ = CNumStr::kGeneric;
      return date;
    }
    std::string text;
    const auto end =
        IsDayWithYear(words, state_) ? words.npos : FindEndOfYear(words, state_.date, next_);
    if (end != words.npos) {
      text = DigitsOf(ValueOfWords(words.substr(0, end))) + ' ';
      words.remove_prefix(end + 1);
    }
    const bool is_one = IsDayWithYear(words, state_) || IsTelephoneNumber(words);
    const std::string joined = JoinDigits(words);
    const auto code = is_one || !HasOpenForm() ? words.npos : FindEndOfCode(joined, next_, state_);
    if (code != words.npos) {
      text += ReadNumber(joined.substr(0, code)).amounts[0].Digits() + ' ';
      words = std::string_view(joined).substr(code + 1);
      is_behind_code_ = true;
    }
    std::vector<SaidNumber> said =
        is_one ? std::vector<SaidNumber>{{"", std::string(words)}} : SplitNumbers(words);
    if (!is_one && WordBefore(state_) == "between") {
      if (std::vector<SaidNumber> both = SplitBetween(words, next_); !both.empty()) said = both;
    }
    if (said.size() == 2 && (said[1].before == " " || WordBefore(state_) == "between")) {
      said[0].text += FindSharedMagnitude(said[0].text, said[1].text);
    }
    if (said.size() == 2 && said[1].before == " " && MakeEstimate(said[0].text, said[1].text)) {
      said[1].before = ", ";
    }
    are_years_ = said.size() > 1 && is_open && AreYears(said);
    for (const SaidNumber& one : said) {
      is_first_ = &one == &said.front();
      is_last_ = &one == &said.back();
      text += one.before;
      const SaidRow row = is_one ? SaidRow{} : FindRow(one.text);
      text += row.kind == SaidRow::kOneNumber ? WriteOne(one.text) : WriteRow(row);
    }
    if (text.starts_with(sign_)) text.erase(0, sign_.size());
    return text;
  }

  /// The form of the first number, which is the one that commands and currency words have asked
  /// for.
  int first_form() const { return first_form_; }

 private:
  bool IsOnly() const { return is_first_ && is_last_; }
  bool HasSign() const { return is_first_ && !sign_.empty(); }
  bool BeginsSentence() const {
    return is_first_ && !is_behind_code_ && quorvex::BeginsSentence(state_);
  }

  /// Whether no command has asked for a form, so that the units and magnitudes in the words decide.
  bool HasOpenForm() const {
    return state_.number_format == kNone || state_.number_format == CNumStr::kQuantity ||
           (state_.number_format == CNumStr::kMoney && state_.currency >= 0);
  }

  /// "two thousand eight, two thousand nine", "two thousand, two thousand one"
  bool AreYears(const std::vector<SaidNumber>& said) const {
    constexpr BigNumber kRoundYear = 2000;
    const auto is_year = [&](const SaidNumber& one) { return IsSaidYear(one.text, next_, state_); };
    const auto may_be_year = [&](const SaidNumber& one) {
      return is_year(one) || ValueOfWords(one.text) == kRoundYear;
    };
    return (std::ranges::any_of(said, is_year) && std::ranges::all_of(said, may_be_year)) ||
           (said.size() == 2 && !NamesSeveral(next_) &&
            quorvex::AreYears(said[0].text, said[1].text));
  }

  SaidRow FindRow(std::string_view words) const {
    if (IsOnly() && MayBeHours()) {
      if (SaidRow hours = SplitHours(words); hours.kind != SaidRow::kOneNumber) return hours;
    }
    if (!HasOpenForm()) return {};
    CTranEntry number;
    number.kind = UnitKind::kNumber;
    return SplitRow(words, is_last_ ? next_ : number, state_);
  }

  /// "nine nine thirty a.m.", "around nine nine thirty"
  bool MayBeHours() const {
    if (state_.number_format == CNumStr::kTime) return true;
    const std::string before = WordBefore(state_);
    return state_.number_format == kNone && !NamesSeveral(next_) &&
           (MayBeBeforeHour(state_.date) || state_.date == DatePlace::kBehindOpenEvent ||
            before == "about" || before == "around");
  }

  std::string WriteRow(const SaidRow& row) {
    const bool in_words = row.kind == SaidRow::kHeights || row.kind == SaidRow::kUnclear ||
                          (row.kind == SaidRow::kEstimate && IsEstimateInWords(row.numbers));
    const bool is_plain = row.kind == SaidRow::kCount || row.kind == SaidRow::kUnclear;
    const char* const between = is_plain ? " " : row.kind == SaidRow::kShares ? "-" : ", ";
    std::string text;
    for (const std::string& number : row.numbers) {
      const bool is_last = &number == &row.numbers.back();
      if (!text.empty()) text += between;
      text += row.kind == SaidRow::kHeights ? number
              : in_words                    ? WriteInWords(number)
                                            : WriteOne(number, &row, is_last);
    }
    if (in_words && is_first_) first_form_ = CNumStr::kQuantity;
    return text;
  }

  /// "thirty, forty dollars" and "four, five hundred": the unit belongs to both numbers, so they
  /// stay in words. So do those that begin a sentence with one. Whoever wants no sum in words has
  /// "$30, $40".
  bool IsEstimateInWords(const std::vector<std::string>& numbers) const {
    if (!sign_.empty()) return false;
    const CNumStr first(numbers.front(), BeginsSentence());
    const CNumStr last(numbers.back());
    const bool has_sums_in_words = GetLanguageRules().numbers.write_out[NumberRules::kMoney] != 0;
    return (last.kind == NumberRules::kMoney && has_sums_in_words) ||
           last.digits().size() > first.digits().size() + 1 ||
           (BeginsSentence() && first.IsInRange());
  }

  /// Behind a code only the unit of what is counted asks for digits: "page 3 two men".
  int Style() const {
    const bool has_measure =
        next_.code == TranCode::kSingularMeasure || next_.code == TranCode::kPluralMeasure;
    const bool belongs_to_code =
        is_behind_code_ && !has_measure && state_.number_style == CNumStr::kNumerals;
    return belongs_to_code ? CNumStr::kByRange : state_.number_style;
  }

  int StyleInRow(const SaidRow& row, bool is_last) const {
    if (row.kind == SaidRow::kCount && BearsLabel(next_, state_)) {  // "on page 6 two names"
      return is_last ? CNumStr::kByRange : CNumStr::kNumerals;
    }
    // "8, 12 people"
    const bool are_alike = row.kind == SaidRow::kEstimate || row.kind == SaidRow::kShares;
    const auto is_in_range = [](const std::string& number) { return CNumStr(number).IsInRange(); };
    if (are_alike && !std::ranges::all_of(row.numbers, is_in_range)) return CNumStr::kNumerals;
    // "three 6-inch nails"
    const bool counts_sizes = row.kind == SaidRow::kCount && !is_last && NamesSeveral(next_);
    return counts_sizes ? CNumStr::kByRange : Style();
  }

  /// A number by itself, or one of a row.
  std::string WriteOne(const std::string& words, const SaidRow* row = nullptr,
                       bool ends_row = true) {
    CNumStr number(words, BeginsSentence() && (row == nullptr || &words == &row->numbers.front()));
    // "a hundred and fifty", "a dollar fifty"
    const bool goes_on = (state_.number_began_in_words && !quorvex::BeginsSentence(state_)) ||
                         (IsOnly() && WordBefore(state_) == "dollar" && !NamesSeveral(next_));
    const bool in_words = goes_on || (IsOnly() && LooksLikeDay(number, next_, state_));
    const bool is_day = IsOnly() && IsDay(number, next_, state_);
    const bool is_part = number.kind == NumberRules::kOrdinal && !number.IsBareDigits() &&
                         WordBefore(state_) == "one";  // "one third"
    number.style = HasSign() || is_day   ? CNumStr::kNumerals
                   : in_words || is_part ? CNumStr::kWrittenOut
                   : row != nullptr      ? StyleInRow(*row, ends_row)
                                         : Style();
    // The unit stands behind a row, and belongs to both numbers of an estimate.
    const bool has_unit = ends_row || row->kind == SaidRow::kEstimate;
    number.group_digits = settings_.numbers.currency_comma || state_.held.group_digits;
    number.currency = is_first_ && has_unit ? state_.currency : -1;
    number.singular_currency = state_.singular_currency && is_last_ && ends_row;
    number.month_names = state_.month_names;
    const bool is_asked_for = state_.number_format != kNone && has_unit &&
                              (is_first_ || state_.number_format != CNumStr::kMoney);
    number.is_amount = is_asked_for && number.IsBareDigits();
    int form = is_asked_for ? state_.number_format : ChooseForm(number, settings_.numbers);
    if (row == nullptr && IsOnly()) form = FitToContext(form, number, words, next_, state_);
    if (row != nullptr && row->kind == SaidRow::kHours) form = CNumStr::kTime;
    const bool is_year = are_years_ || (row != nullptr && row->kind == SaidRow::kYears);
    if (is_year) form = CNumStr::kGeneric;
    if (is_first_ && first_form_ == kNone) first_form_ = form;
    return number.Convert(form);
  }

  const CTranEntry& next_;
  const TranState& state_;
  const UserSettings& settings_;
  const std::string sign_;
  bool is_first_ = true;  ///< of the numbers that were said
  bool is_last_ = true;
  bool are_years_ = false;       ///< "two thousand eight, two thousand nine"
  bool is_behind_code_ = false;  ///< the "five" of "nine one one five times"
  int first_form_ = kNone;
};

/// Where the day ends that an hour follows: "June fourteen | nine thirty", "June 2 | 2 30 a.m.", or
/// the number of a thing: "camera two | eleven oh four p.m."; npos for other numbers.
std::size_t FindEndOfDay(std::string_view words, const CTranEntry& next, const TranState& state) {
  constexpr int kLastDay = 31, kLastHour = 12;
  const bool has_time = state.number_format == CNumStr::kTime;
  const bool is_day_due = IsBehindMonth(state.date);
  if (!is_day_due && !(has_time && BearsDigits(state))) return words.npos;
  if (IsDayWithYear(words, state)) return words.npos;
  const bool is_hour = is_day_due && (has_time || next.text == "o'clock");
  for (auto end = words.rfind(' '); end != words.npos; end = words.substr(0, end).rfind(' ')) {
    const std::string_view rest = words.substr(end + 1);
    const NumberReading day = ReadNumber(words.substr(0, end)), hour = ReadNumber(rest);
    if (TakesGroupWord(FirstWord(rest))) continue;  // "sixteen | hundred"
    if (day.amounts.size() != 1 || hour.amounts.size() != 1) continue;
    const std::vector<DigitGroup>& days = day.amounts[0].groups;
    const bool is_day = days.size() == 1 || std::ranges::none_of(days, &DigitGroup::from_words);
    const int date = StringToInt(day.amounts[0].Digits());
    const int time = StringToInt(ClockTime(hour.amounts[0].groups, GetLanguageRules().numbers));
    if (!is_day || date < 1 || date > kLastDay || time < 1 || time > kLastHour) continue;
    const bool has_minutes = hour.amounts[0].groups.size() > 1;
    const bool is_counted = WhatIsCounted(hour.amounts[0], next, state) != Counted::kNothing;
    // "courtroom six nine a.m."
    const bool is_full_hour = has_time && hour.amounts[0].Digits().size() == 1 && date < 10;
    if (is_hour || is_full_hour || (has_minutes && !is_counted)) return end;
  }
  return words.npos;
}

/// Where the house number ends that a numbered street follows: "twenty two fifteen | forty second
/// Street"; npos for other numbers.
std::size_t FindEndOfHouse(std::string_view words, const CTranEntry& next) {
  constexpr BigNumber kLastStreet = 270;
  if (!NamesStreet(LastWord(next.text)) || !ReadNumber(words).is_ordinal) return words.npos;
  if (SplitGroups(words).size() < 2 && ValueOfWords(words) <= kLastStreet) return words.npos;
  const auto end = words.rfind(' ');
  if (end == words.npos) return end;
  // "forty second" is one rank, "hundred twelfth" are two numbers here.
  const auto tens = words.substr(0, end).rfind(' ');
  const bool is_one = tens != words.npos && ContinuesNumber(words.substr(tens + 1, end - tens - 1),
                                                            words.substr(end + 1));
  return is_one && !TakesGroupWord(words.substr(tens + 1, end - tens - 1)) ? tens : end;
}

/// Where the number ends that "one day" and its like follow: "at two thirty | one day"; npos for
/// other numbers, such as that of "a thirty one day month".
std::size_t FindEndBeforeOne(std::string_view words, const CTranEntry& next,
                             const TranState& state) {
  const auto end = words.rfind(' ');
  if (end == words.npos || words.substr(end + 1) != "one") return words.npos;
  const BigNumber tens = ValueOfWords(LastWord(words.substr(0, end)));
  const std::string before = WordBefore(state);
  const bool is_single = IsAmong(next.text, " day night week month year time ") &&
                         !IsAmong(before, " a an the this that his her my your their ");
  // "at ten thirty one of them left", "when I was twenty one of them died"
  const bool has_hour = before == "at" && words.find(' ') != end;
  const bool has_age =
      before == "turned" || (before == "was" && state.date == DatePlace::kBehindPronounBe);
  const bool is_one_of = next.text == "of" && (has_hour || has_age);
  const bool is_person =
      has_hour && IsAmong(next.text, " man woman person officer guy boy girl child nurse patient ");
  return (is_single || is_one_of || is_person) && tens >= 20 && tens < 100 ? end : words.npos;
}

/// Where the sum ends that a time follows: "I paid five thousand | two years ago"; npos for other
/// numbers. Nobody says "5,002 years ago" of a payment, but "I paid him 102 days ago".
std::size_t FindEndOfSum(std::string_view words, const CTranEntry& next, const TranState& state) {
  constexpr BigNumber kThousand = 1000;
  const auto end = words.rfind(' ');
  if (state.date != DatePlace::kBehindSum || end == words.npos) return words.npos;
  const std::string_view unit = FirstWord(next.text);
  const bool is_too_long =
      unit == "years" || (IsAmong(unit, " days weeks months ") && ValueOfWords(words) > kThousand);
  const bool follows_magnitude =
      TakesGroupWord(LastWord(words.substr(0, end))) && !TakesGroupWord(words.substr(end + 1));
  return is_too_long && follows_magnitude ? end : words.npos;
}

/// Where the number of a road or room ends behind which something is counted: "Interstate eighty |
/// two miles east"; npos for other numbers.
std::size_t FindEndOfName(std::string_view words, const CTranEntry& next, const TranState& state) {
  const auto end = words.rfind(' ');
  const std::string_view thing = LastWord(state.previous.text);
  const bool is_label =
      !thing.empty() && IsUpperLetter(thing.front()) && IsBehindNumberedThing(state);
  if (end == words.npos || !is_label || !NamesMeasure(next)) return words.npos;
  const BigNumber tens = ValueOfWords(LastWord(words.substr(0, end)));
  const BigNumber count = ValueOfWords(words.substr(end + 1));
  return tens >= 20 && tens < 100 && count >= 1 && count < 10 ? end : words.npos;
}

}  // namespace

WrittenNumbers WriteNumbers(std::string_view words, const CTranEntry& next, const TranState& state,
                            const UserSettings& settings) {
  const auto end_of_day = FindEndOfDay(words, next, state);
  const auto end_of_house = FindEndOfHouse(words, next);
  const auto end =
      std::min({end_of_day, end_of_house, FindEndOfSum(words, next, state),
                FindEndBeforeOne(words, next, state), FindEndOfName(words, next, state)});
  if (end == words.npos) {
    HeldNumbers numbers(next, state, settings);
    std::string text = numbers.Write(words);
    return {std::move(text), numbers.first_form()};
  }
  const std::string_view first = words.substr(0, end);
  const bool is_day = end == end_of_day && IsBehindMonth(state.date);
  const bool is_plain = end == end_of_day || end == end_of_house;
  // "nineteen fifty fifth Avenue" may be 19 55th or 1950 Fifth.
  constexpr BigNumber kHundred = 100;
  const bool is_unclear = end == end_of_house && ValueOfWords(first) < kHundred &&
                          words.find(' ', end + 1) != words.npos;
  if (is_unclear) return {std::string(words), CNumStr::kOrdinal};
  TranState behind = state;
  behind.previous = {};
  behind.previous.text =
      is_plain ? DigitsOf(ValueOfWords(first)) : WriteNumbers(first, {}, state, settings).text;
  behind.date = FollowDate(state, behind.previous);
  behind.sentence_begins = false;
  const bool is_asked_for = behind.number_format == CNumStr::kTime || end == end_of_house;
  if (!is_asked_for) behind.number_format = kNone;
  WrittenNumbers rest = WriteNumbers(words.substr(end + 1), next, behind, settings);
  rest.text.insert(0, behind.previous.text + (is_day ? ", " : " "));
  return rest;
}

}  // namespace quorvex
