#include "translation/text/earlier_number.h"

#include <algorithm>
#include <vector>

#include "core/language/language_rules.h"
#include "core/numbers/num_str.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"
#include "translation/text/said_dates.h"
#include "translation/text/said_quantities.h"
#include "translation/text/said_rows.h"

namespace quorvex {

namespace {

constexpr BigNumber kLastHour = 12;

/// "two thirty" as 2:30; empty for other texts.
std::string WordsAsHour(std::string_view words) {
  constexpr BigNumber kFirstMinute = 10, kLastMinute = 59;
  if (words.find_first_not_of("abcdefghijklmnopqrstuvwxyz- ") != words.npos) return {};
  const auto blank = words.find(' ');
  const BigNumber hour = ValueOfWords(words.substr(0, blank));
  const BigNumber minute = ValueOfWords(words.substr(blank + 1));
  const bool is_hour = hour >= 1 && hour <= kLastHour && minute >= kFirstMinute &&
                       minute <= kLastMinute && words.find(' ', blank + 1) == words.npos;
  return is_hour ? DigitsOf(hour) + GetLanguageRules().numbers.time_symbol + DigitsOf(minute)
                 : std::string();
}

/// "230", "1115" and "two thirty" as hours; empty for other texts.
std::string AsHour(std::string_view digits) {
  constexpr std::size_t kFewest = 3, kMost = 4;
  constexpr int kLastMinute = 59;
  if (digits.find(' ') != digits.npos) return WordsAsHour(ToLowerCase(digits));
  if (digits.size() < kFewest || digits.size() > kMost) return {};
  if (!std::ranges::all_of(digits, IsDigitChar) || digits.front() == '0') return {};
  std::string hour(digits.substr(0, digits.size() - 2));
  const std::string_view minutes = digits.substr(hour.size());
  if (ValueOf(hour) > kLastHour || StringToInt(std::string(minutes)) > kLastMinute) return {};
  return (hour += GetLanguageRules().numbers.time_symbol).append(minutes);
}

constexpr std::string_view kTimesOfDay = " morning afternoon evening night ";
constexpr std::string_view kHourLinks = " to until till through and or ";
/// Verbs whose numbers are amounts: "it went from 530 to ten".
constexpr std::string_view kChanges =
    " went go goes ran run runs ranged ranges rose fell dropped grew increased decreased reduced ";

std::size_t SizeInWords(std::string_view text) { return text.find(' ') == text.npos ? 1 : 2; }

constexpr char kBlankCharacters[] = {' ', kTieSpace};
constexpr std::string_view kBlanks(kBlankCharacters, sizeof kBlankCharacters);

/// The words before the writing place, the last one first.
class WordsBefore {
 public:
  explicit WordsBefore(std::string_view text) : text_(text) {
    while (!text.empty()) {
      const auto blank = text.find_last_of(kBlanks);
      const std::size_t start = blank == text.npos ? 0 : blank + 1;
      if (start < text.size()) words_.push_back(text.substr(start));
      text = text.substr(0, start == 0 ? 0 : start - 1);
    }
  }

  /// The word so many places before the last one; empty in front of the text.
  std::string_view operator[](std::size_t i) const {
    return i < words_.size() ? words_[i] : std::string_view();
  }

  /// A number that may be an hour and ends with the word at `i`: "230", or the "two thirty" that
  /// was written as it was said because nothing told what it was.
  std::string_view NumberAt(std::size_t i) const {
    const std::string_view pair = PairAt(i);
    return AsHour(pair).empty() ? (*this)[i] : pair;
  }

  /// "two thirty" and other numbers of two words; empty for all else.
  std::string_view PairAt(std::size_t i) const {
    if (i + 1 >= words_.size()) return {};
    const auto is_number = [](std::string_view word) {
      return IsLetter(word.front()) && ValueOfWords(word) != 0;
    };
    if (!is_number(words_[i]) || !is_number(words_[i + 1])) return {};
    const char* const start = words_[i + 1].data();
    return {start, static_cast<std::size_t>(words_[i].data() + words_[i].size() - start)};
  }

  std::optional<EarlierNumber> Replace(std::string_view word, std::string text) const {
    if (text.empty() || text == word) return {};
    const std::ptrdiff_t distance = text_.data() + text_.size() - word.data();
    return EarlierNumber{static_cast<int>(distance), static_cast<int>(word.size()),
                         std::move(text)};
  }

 private:
  std::string_view text_;
  std::vector<std::string_view> words_;
};

/// One number without a unit, as it may begin a range.
struct PlainNumber {
  explicit PlainNumber(std::string_view text) {
    const NumberReading reading = ReadNumber(text);
    if (!reading.is_whole || reading.is_ordinal || reading.amounts.size() != 1) return;
    const Amount& amount = reading.amounts[0];
    is_one = amount.groups.size() == 1 && amount.decimals.empty() && amount.unit == 1;
    if (!is_one) return;
    value = ValueOf(amount.groups[0].digits).value_or(0);
    currency = amount.currency;
  }

  bool is_one = false;
  BigNumber value = 0;
  int currency = -1;
};

/// "2001", but not "2,001"
bool IsEarlyYear(std::string_view text) {
  constexpr std::size_t kDigits = 4;
  return text.size() == kDigits && text.starts_with("20") && std::ranges::all_of(text, IsDigitChar);
}

/// The first number of a range in the form of the second.
std::string WriteLike(std::string_view second, const std::string& first) {
  constexpr BigNumber kLowestMagnitude = 100;
  if (IsClockTime(second)) return AsHour(first);
  if (first == "2,000" && IsEarlyYear(second)) return "2000";
  if (first.empty() || IsUpperLetter(first.front())) return {};
  const PlainNumber low(first);
  const PlainNumber high(second);
  if (!low.is_one || !high.is_one || low.currency >= 0) return {};
  if (low.value >= high.value && high.currency < 0) return {};
  const bool is_word = IsLetter(first.front());
  if (is_word && low.value >= kLowestMagnitude) return {};  // "a hundred to 150"
  CNumStr number(first);
  if (IsLetter(second.front())) {
    // "forty to fifty thousand", but "page 3 or" only changes when "four times" follows
    if (low.value >= kLowestMagnitude) return {};
    number.style = high.value < kLowestMagnitude ? CNumStr::kByRange : CNumStr::kWrittenOut;
    return number.Convert(CNumStr::kQuantity);
  }
  number.style = CNumStr::kNumerals;
  if (high.currency < 0) return is_word ? number.Convert(CNumStr::kQuantity) : "";
  constexpr BigNumber kFarthest = 10;
  const bool are_near = low.value < high.value * kFarthest && high.value < low.value * kFarthest;
  if (!are_near) return {};  // "200 to $300,000"
  number.currency = high.currency;
  return number.Convert(CNumStr::kMoney);
}

std::string_view WithoutComma(std::string_view word) {
  return word.substr(0, word.size() - word.ends_with(','));
}

/// Digits that turn out to count something, as they are written elsewhere: "six of them".
std::optional<EarlierNumber> WriteCount(const WordsBefore& words, std::string_view digits) {
  if (digits.empty() || !std::ranges::all_of(digits, IsDigitChar)) return {};
  // "in nineteen eighty one of them left"
  constexpr std::size_t kYear = 4;
  const bool has_year = digits.size() == kYear && digits.back() != '0' &&
                        (digits.starts_with("19") || digits.starts_with("20")) &&
                        IsAmong(words[2], " in since by until ");
  if (has_year) {
    std::string year(digits.substr(0, kYear - 1));
    return words.Replace(
        digits, year + "0 " + CNumStr(digits.substr(kYear - 1)).Convert(CNumStr::kQuantity));
  }
  return words.Replace(digits, CNumStr(digits).Convert(CNumStr::kQuantity));
}

constexpr std::string_view kPersons = " him her them me us ";

/// Whether "at" may tell an hour behind a word: "I saw him at 230 that day", but not "they clocked
/// him at 130 that day".
bool TellsHourAt(const WordsBefore& words, std::size_t i) {
  if (IsAmong(words[i], kPersons)) ++i;
  if (IsAmong(words[i], " it was is were are be been had live lives sold bought stood held "))
    return false;
  return !words[i].ends_with("ed") || IsEvent(std::string(words[i]));
}

/// Whether a number behind a word may be an hour: "we left about 230 in the afternoon", but not "my
/// sugar was about 120 in the morning".
bool MayStandBeforeHour(const WordsBefore& words, std::size_t i) {
  while (IsAmong(words[i], " about around approximately like maybe probably exactly just ")) ++i;
  if (IsAmong(words[i], kHourLinks)) {
    // "from 7:30 in the morning to 615"
    const std::size_t first = IsAmong(words[i + 1], kTimesOfDay) ? i + 4 : i + 1;
    if (IsClockTime(words[first])) return true;
    if (PlainNumber(words[i + 1]).is_one) i += 2;
  }
  if (IsAmong(words[i], " from between ")) {
    ++i;
    if (!IsAmong(words[i], kChanges) && !IsAmong(words[i], " was is ")) return true;
  }
  if (words[i] == "at") return TellsHourAt(words, i + 1);
  if (IsAmong(words[i], " was is ")) return IsAmong(words[i + 1], " it that this time ");
  if (words[i] == "that") return IsAmong(words[i + 1], " was is ");
  // "I saw her around 230", but not "I gave her about 250"
  if (IsAmong(words[i], kPersons)) {
    return !IsAmong(words[i + 1], " gave give gives giving paid pay pays charged owed cost ");
  }
  return words[i].empty() || IsAmong(words[i], " by before after until till ") ||
         IsEvent(std::string(words[i]));
}

/// The hour that "afternoon" and its like show: "230 in the", "2:30 or 245 that", "from 230 to
/// three".
std::optional<EarlierNumber> FindHour(const WordsBefore& words) {
  constexpr std::size_t kMostBetween = 3;
  std::size_t i = 0;
  while (i < kMostBetween && (IsAmong(words[i], " in the at on that this same early yesterday ") ||
                              words[i].ends_with("day"))) {
    ++i;
  }
  const std::string_view number = words.NumberAt(i);
  const std::size_t before = i + SizeInWords(number);
  if (std::string hour = AsHour(number); !hour.empty()) {
    // "It was 102 that night" may be a fever, and nobody says "two hundred" for 2:00.
    const bool is_amount =
        number.ends_with("00") || (number.size() == 3 && number.starts_with("10"));
    const bool may_be_hour =
        MayStandBeforeHour(words, before) && (!is_amount || words[before] == "at");
    return may_be_hour ? words.Replace(number, std::move(hour)) : std::nullopt;
  }
  const std::string_view first = words.NumberAt(i + 2);
  const bool ends_range = IsAmong(words[i + 1], kHourLinks) &&
                          (IsClockTime(words[i]) || PlainNumber(words[i]).is_one) &&
                          MayStandBeforeHour(words, i + 2 + SizeInWords(first));
  return ends_range ? words.Replace(first, AsHour(first)) : std::nullopt;
}

bool IsCapitalized(std::string_view word) { return !word.empty() && IsUpperLetter(word.front()); }

/// "about two fifty Marines", but not "about two thirty James": nobody rounds to that
bool MayBeCounted(std::string_view name, std::string_view hour) {
  const bool is_round = hour.ends_with('0') && !hour.ends_with("30");
  return CountsPeople(name) || (name.ends_with('s') && is_round);
}

/// The hour that stands before the verb of what happened then: "around two twenty I left", "it was
/// two ten when the police came", but not "he weighed about two twenty when he left". Behind a name
/// other verbs tell it, too: "around 205 Mary was".
std::optional<EarlierNumber> FindHourOfEvent(const WordsBefore& words, bool has_event) {
  constexpr std::size_t kLongestSubject = 3;
  std::size_t i = 1;
  while (i < kLongestSubject && AsHour(words.NumberAt(i)).empty() && words[i] != "when") ++i;
  // "at 220 Elm Street. It was"
  const auto names_street = [](std::string_view word) {
    return NamesStreet(word) || NamesStreet(word.substr(0, word.find_last_not_of(".,?!") + 1));
  };
  if (IsCapitalized(words[i - 1]) && i > 1 && names_street(words[i - 2])) return {};
  if (i > 1 && IsCompassPoint(words[i - 1])) return {};  // "at 415 East Main was"
  if (words[i] == "when") ++i;
  const std::string_view number = words.NumberAt(i);
  std::string hour = AsHour(number);
  const std::size_t before = i + SizeInWords(number);
  // "around 215 John", but not "around 215 people" or "around 215 Americans"
  const std::string_view subject = words[i - 1];
  if (words[before + 2] == "The") return {};     // "The store at 210 Main was closed."
  if (IsAmong(subject, " and but ")) return {};  // "he was about two ten and went to the gym"
  const bool has_name = IsCapitalized(subject) && subject != "I";
  // "by two thirty kids left"
  const bool is_counted = NamesSeveral({.code = TranCode::kText, .text = std::string(subject)});
  const bool tells_hour =
      has_name ? !MayBeCounted(subject, hour) : has_event && SizeInWords(number) > 1 && !is_counted;
  const bool may_be_hour = tells_hour && !hour.empty() && ToLowerCase(number) != "nine eleven" &&
                           !words[before].empty() && MayStandBeforeHour(words, before);
  return may_be_hour ? words.Replace(number, std::move(hour)) : std::nullopt;
}

/// "lunch was from twelve to twelve thirty", "I work eight to four thirty", but not "it went from
/// five hundred thirty to ten"
bool BeginsShift(const WordsBefore& words, std::size_t i) {
  return IsAmong(words[i], " work works worked working ") ||
         (IsAmong(words[i], " from between ") && !IsAmong(words[i + 1], kChanges));
}

/// "left", "called", "heard"
bool IsVerbOfEvent(std::string_view word) {
  constexpr std::string_view kOthers = " heard saw got went took drove noticed said told gave ate ";
  return (IsEvent(std::string(word)) && !IsAmong(word, " it it's here there home back ")) ||
         IsAmong(word, kOthers);
}

constexpr std::string_view kMoneyNouns =
    " losses fees damages cash sales taxes expenses debts bills costs profits savings tips ";

/// Makes an amount of what was written as an hour: "2:50" becomes "250".
std::optional<EarlierNumber> MakeAmount(const WordsBefore& words, std::string_view hour) {
  std::string amount(hour);
  std::erase(amount, GetLanguageRules().numbers.time_symbol);
  return words.Replace(hour, std::move(amount));
}

constexpr std::size_t kLongestStreet = 3;  // "Martin Luther King"

constexpr std::string_view kTitles =
    " mr. mrs. ms. miss dr. doctor officer sergeant sgt. detective deputy sheriff captain "
    "lieutenant "
    "trooper agent judge justice attorney counsel nurse ";

/// "At 9:30 Oak" and "it was nine thirty Oak" before "Street" and "he worked at 9:30 Main" before
/// "." name houses, but not "at 9:30 Mr." before "Lane".
std::optional<EarlierNumber> FindHouseNumber(const WordsBefore& words, std::size_t longest_name,
                                             bool hour_was_said) {
  if (IsAmong(words[0], kTitles)) return {};
  const auto is_name = [](std::string_view word) {
    const bool is_rank = !word.empty() && IsLetter(word.back()) && ReadNumber(word).is_ordinal;
    return (IsCapitalized(word) || is_rank) && !word.ends_with(',') && !BelongsToHour(word);
  };
  std::size_t i = 0;
  while (i < longest_name && is_name(words[i]) && words.PairAt(i).empty()) ++i;
  if (i == 0) return {};
  if (const std::string_view said = words.PairAt(i); !said.empty()) {
    std::string hour = AsHour(said);
    std::erase(hour, GetLanguageRules().numbers.time_symbol);
    return words.Replace(said, std::move(hour));
  }
  const bool is_hour = hour_was_said && IsClockTime(words[i]) && IsDigitChar(words[i].back());
  if (is_hour) return MakeAmount(words, words[i]);
  // "at ten Oak", but "One Main Street" is written so
  const PlainNumber house(words[i]);
  const bool names_street = longest_name == kLongestStreet;
  const bool is_house =
      names_street && house.is_one && house.value > 1 && house.currency < 0 && words[i + 1] == "at";
  return is_house ? words.Replace(words[i], DigitsOf(house.value)) : std::nullopt;
}

constexpr std::string_view kVerbsOfSeveral =
    " were are had have did do went came rose fell began grew took gave saw could would will can "
    "weren't aren't hadn't haven't didn't don't couldn't wouldn't won't can't ";

/// "In 2,009 sales" before "were": what is counted would leave the sentence without a subject.
std::optional<EarlierNumber> FindYearBeforeSubject(const WordsBefore& words) {
  constexpr BigNumber kFirst = 2000, kLast = 2049;
  const bool begins_clause =
      words[2] == "In" || (words[2] == "in" && (words[3].ends_with(',') ||
                                                IsAmong(words[3], " and but so because that ")));
  const std::string_view number = WithoutComma(words[1]);
  const PlainNumber year(number);
  const bool is_year = begins_clause && year.is_one && year.currency < 0 && year.value >= kFirst &&
                       year.value <= kLast;
  return is_year ? words.Replace(number, DigitsOf(year.value)) : std::nullopt;
}

/// The first number of a range, whose second one follows: "ten to", "between 50 and", "ten-",
/// "15,", "from 2:30 until".
std::optional<EarlierNumber> FindFirstOfRange(const WordsBefore& words, std::string_view second) {
  const std::string_view unmarked = words[0].substr(0, words[0].size() - 1);
  // "ten-", or the "15," in front of "twenty thousand"
  const bool is_estimate =
      words[0].ends_with(',') && IsLetter(second.front()) && MakeEstimate(unmarked, second);
  // "about one fifty, two hundred dollars"
  if (words[0].ends_with(',') && IsClockTime(unmarked) && PlainNumber(second).currency >= 0) {
    return MakeAmount(words, unmarked);
  }
  if (words[0].ends_with('-') || is_estimate) {
    return words.Replace(unmarked, WriteLike(second, std::string(unmarked)));
  }
  const std::size_t size_of_first = words.PairAt(1).empty() ? 1 : 2;
  const bool is_between = words[0] == "and" && IsAmong(words[1 + size_of_first], " between ");
  const bool is_range = IsClockTime(second) ? IsAmong(words[0], kHourLinks)
                                            : is_between || IsAmong(words[0], " to or by ");
  if (!is_range) return {};
  // "we called between 1:50 and 200 people"
  constexpr BigNumber kLowestAmount = 100;
  if (const PlainNumber amount(second); amount.is_one && amount.value >= kLowestAmount) {
    if (IsClockTime(words[1])) return MakeAmount(words, words[1]);
    // "between one fifty and 200"
    const std::string_view pair = words.PairAt(1);
    if (!pair.empty() && !IsLetter(second.front()) && ValueOfWords(pair) >= kLowestAmount) {
      return words.Replace(pair, DigitsOf(ValueOfWords(pair)));
    }
  }
  // "from 730 to four", "two fifteen or 2:30"
  const std::string_view first = words.NumberAt(1);
  const PlainNumber end(second);
  // "lunch was from twelve ten to one", but "between five ten and 6 feet"
  const bool is_height = IsHeight(first) && IsDigitChar(second.front());
  const bool is_shift = BeginsShift(words, 1 + SizeInWords(first)) && end.is_one &&
                        end.value <= kLastHour && !is_height;
  const bool is_said = SizeInWords(first) > 1;
  if (is_shift || (is_said && IsClockTime(second))) return words.Replace(first, AsHour(first));
  if (is_said) return {};
  // "a hundred five to 150", "that one or 12 others"
  const bool is_part =
      PlainNumber(words[2]).is_one ||
      (words[1] == "one" && IsAmong(words[2], " that this the no any each every "));
  if (is_part) return {};
  // "one or two, or five", "two by three by four feet"
  const bool is_third = words[0] == "by" && words[2] == "by" && HasDigit(words[1]);
  const std::string_view low = WithoutComma(words[is_third ? 3 : 1]);
  return words.Replace(low, WriteLike(second, std::string(low)));
}

/// Of "52 by" in front of "fours" the "50 two": lumber has its name from its size.
std::optional<EarlierNumber> PartFromSize(const WordsBefore& words) {
  constexpr BigNumber kTen = 10;
  const PlainNumber number(words[1]);
  const BigNumber side = number.value % kTen;
  if (!number.is_one || number.value <= kTen || side == 0 || number.currency >= 0) return {};
  return words.Replace(words[1],
                       CNumStr(DigitsOf(number.value - side)).Convert(CNumStr::kQuantity) + ' ' +
                           CNumStr(DigitsOf(side)).Convert(CNumStr::kQuantity));
}

/// Of "an MRI3 or four" in front of "times" the " three", which spelled letters have taken.
std::optional<EarlierNumber> FindCountBehindLetters(const WordsBefore& words) {
  const std::string_view code = words[2];
  const std::size_t letters = code.find_last_not_of("0123456789") + 1;
  const std::string_view digits = code.substr(letters);
  const bool is_joined = letters > 0 && !digits.empty() && IsUpperLetter(code[letters - 1]);
  if (!is_joined || !MakeEstimate(digits, words[0])) return {};
  const std::string like_second = WriteLike(words[0], std::string(digits));
  return words.Replace(digits, ' ' + (like_second.empty() ? std::string(digits) : like_second));
}

}  // namespace

std::optional<EarlierNumber> FindEarlierNumber(std::string_view before, std::string_view next,
                                               bool hour_was_said) {
  const WordsBefore words(before);
  const std::string_view last = next.substr(next.rfind(' ') + 1);
  const bool ends_sentence = next == "." || next == "?";
  if (NamesStreet(last) || (hour_was_said && ends_sentence)) {
    return FindHouseNumber(words, ends_sentence ? 1 : kLongestStreet, hour_was_said);
  }
  if (IsAmong(next, kVerbsOfSeveral) || next.ends_with("ed")) {
    if (std::optional<EarlierNumber> year = FindYearBeforeSubject(words)) return year;
  }
  if (words[0] == "by" && IsAmong(next, " fours sixes eights tens twelves ")) {
    return PartFromSize(words);
  }
  // "after 2:50 in losses"
  if (words[0] == "in" && IsAmong(last, kMoneyNouns)) {
    return IsClockTime(words[1]) ? MakeAmount(words, words[1]) : std::nullopt;
  }
  if (words[1] == "or" &&
      IsSurelyCounted(words[0], {.code = TranCode::kText, .text = std::string(next)})) {
    return FindCountBehindLetters(words);
  }
  // "by June 6 of" before "them"
  if (words[0] == "of" && IsAmong(next, " them us you ")) return WriteCount(words, words[1]);
  const bool has_event = IsVerbOfEvent(next);
  if (has_event || IsAmong(next, " was is had has ")) return FindHourOfEvent(words, has_event);
  if (!IsAmong(last, kTimesOfDay) && last != "o'clock") return FindFirstOfRange(words, next);
  // The entry may hold more than the time of the day: "in the afternoon".
  std::string text(before);
  text.append(" ").append(next, 0, next.size() - last.size());
  std::optional<EarlierNumber> found = FindHour(WordsBefore(text));
  if (found) found->characters_before -= static_cast<int>(text.size() - before.size());
  return found && found->characters_before >= found->size ? found : std::nullopt;
}

std::string ReadSecondNumber(std::string_view before, std::string_view number, bool is_amount) {
  const WordsBefore words(before);
  // "1 million, $200,000" would be two sums.
  if (words[0] == "million," && !words[1].starts_with('$') && number.starts_with('$')) {
    return std::string(number.substr(1)) + " dollars";
  }
  const std::string hour = AsHour(number);
  if (hour.empty()) return {};
  const bool is_said = number.find(' ') != number.npos;
  if (words[0] == "by" && is_said && !words.PairAt(1).empty())
    return DigitsOf(ValueOfWords(number));
  if (is_amount) return {};
  // "it was two ten or two twenty"
  if (SizeInWords(words.NumberAt(1)) > 1) {
    const bool may_be_hour =
        IsAmong(words[0], kHourLinks) && !words[3].empty() && MayStandBeforeHour(words, 3);
    return may_be_hour ? hour : std::string();
  }
  if (!hour.ends_with("15") && !hour.ends_with("30") && !hour.ends_with("45")) return {};
  const bool has_name = IsAmong(words[1], " o'clock ");
  const PlainNumber first(words[has_name ? 2 : 1]);
  const BigNumber second = ValueOfWords(hour.substr(0, hour.size() - 3));
  const bool is_near = second == first.value || second == first.value % kLastHour + 1;
  const bool follows =
      has_name || BeginsShift(words, 2) || (is_near && MayStandBeforeHour(words, 2));
  return IsAmong(words[0], kHourLinks) && first.is_one && first.value <= kLastHour && follows
             ? hour
             : std::string();
}

}  // namespace quorvex
