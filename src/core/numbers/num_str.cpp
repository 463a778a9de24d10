#include "core/numbers/num_str.h"

#include <algorithm>

#include "core/language/derived_table.h"
#include "core/numbers/number_forms.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

const NumberRules& Rules() { return GetLanguageRules().numbers; }

/// Whether the value lies in one of the ranges from which the user chooses, by its place in their
/// list.
bool LiesInRange(BigNumber value, int range) {
  const bool round_ten = value >= 20 && value < 100 && value % 10 == 0;
  const bool round_hundred = value >= 100 && value < 1000 && value % 100 == 0;
  if (value == 0) return range == 7;
  switch (range) {
    case 1:
      return value <= 9;
    case 2:
      return value <= 10;
    case 3:
      return value <= 12;
    case 4:
      return value <= 10 || round_ten;
    case 5:
      return value <= 100;
    case 6:
      return value <= 100 || round_hundred;
    case 7:
      return true;
    default:
      return false;
  }
}

std::string WithThousandsSymbols(std::string digits) {
  const auto least = static_cast<std::size_t>(std::max(Rules().min_quantity_length, 4));
  if (digits.size() < least || digits.front() == '0') return digits;
  for (std::size_t i = digits.size(); i > 3;) digits.insert(i -= 3, 1, Rules().thousands_symbol);
  return digits;
}

std::string WithDecimals(const std::string& digits, const std::string& decimals) {
  if (decimals.empty()) return digits;
  return digits + Rules().decimal_symbol + decimals;
}

/// The smallest power of ten that is written as a word behind digits: with a million, "5 million"
/// but "5,000".
BigNumber SmallestNamedMagnitude(int kind) {
  constexpr BigNumber kThousand = 1000;
  switch (Rules().magnitude[kind]) {
    case 0:
      return 100;
    case 1:
      return kThousand;
    case 2:
      return kThousand * kThousand;
    case 3:
      return kThousand * kThousand * kThousand;
    case 4:
      return kThousand * kThousand * kThousand * kThousand;
    default:
      return ~BigNumber{0};
  }
}

std::string OrdinalSuffix(const std::string& digits) {
  const bool teen = digits.size() > 1 && digits[digits.size() - 2] == '1';
  const std::string& suffix = Rules().ordinal_suffixes[teen ? 0 : digits.back() - '0'];
  return Rules().raise_ordinals ? std::string(kRaisedEnding) + suffix : suffix;
}

/// Turns "5.2 million" into digits alone: multiplies the number by `unit`.
void Expand(std::string& digits, std::string& decimals, BigNumber unit) {
  for (; unit > 1; unit /= 10) {
    digits += decimals.empty() ? '0' : decimals.front();
    if (!decimals.empty()) decimals.erase(0, 1);
  }
}

std::string PlainDigits(const Amount& amount) {
  std::string digits = amount.Digits();
  std::string decimals = amount.decimals;
  Expand(digits, decimals, amount.unit);
  return WithDecimals(digits, decimals);
}

std::string Numerals(const Amount& amount, int kind, bool group_digits, bool is_amount) {
  const NumberVocabulary& vocabulary = DerivedTable<NumberVocabulary>();
  const BigNumber smallest = SmallestNamedMagnitude(kind);
  std::string digits = amount.Digits();
  std::string decimals = amount.decimals;
  if (amount.unit >= smallest && amount.unit > 1) {
    return WithDecimals(digits, decimals) + ' ' + std::string(vocabulary.PowerName(amount.unit));
  }
  Expand(digits, decimals, amount.unit);
  // "nineteen ninety" is a year or a code and isn't grouped; "one fifty thousand" is a quantity.
  constexpr std::size_t kLongestYear = 4;
  const bool is_code =
      amount.groups.size() > 1 && amount.groups.back().digits.size() <= kLongestYear;
  if (is_code && !is_amount) return WithDecimals(digits, decimals);
  BigNumber power = 1;
  if (const auto value = ValueOf(digits); value && decimals.empty()) {
    const std::string_view name = vocabulary.RoundName(*value, smallest, power);
    if (!name.empty()) return DigitsOf(*value / power) + ' ' + std::string(name);
  }
  return WithDecimals(group_digits ? WithThousandsSymbols(digits) : digits, decimals);
}

std::string DigitByDigit(std::string_view digits) {
  std::string text;
  for (const char digit : digits) {
    if (!text.empty()) text += ' ';
    text += IsDigitChar(digit) ? Rules().words[digit - '0'] : Rules().decimal_word;
  }
  return text;
}

/// The amount in number words; empty when there are none for some part of it.
std::string InWords(const Amount& amount) {
  const NumberVocabulary& vocabulary = DerivedTable<NumberVocabulary>();
  std::string text;
  for (const DigitGroup& group : amount.groups) {
    const auto value = ValueOf(group.digits);
    const bool has_zeros = group.digits.size() > 1 && group.digits.front() == '0';
    const std::string words =
        has_zeros || !value ? DigitByDigit(group.digits) : vocabulary.InWords(*value);
    if (words.empty()) return {};
    if (!text.empty()) text += ' ';
    text += words;
  }
  if (!amount.decimals.empty()) {
    if (!text.empty()) text += ' ';
    text += Rules().decimal_word + ' ' + DigitByDigit(amount.decimals);
  }
  if (amount.unit > 1) text += ' ' + std::string(vocabulary.PowerName(amount.unit));
  return text;
}

}  // namespace

bool IsListedWord(std::string_view word) {
  if (word.empty()) return false;
  const std::string lower = ToLowerCase(word);
  return IsDigitChar(word.front()) || IsDigitChar(word.back()) ||
         DerivedTable<NumberVocabulary>().Find(word) || FindCurrency(word) >= 0 ||
         lower == ToLowerCase(Rules().decimal_word) ||
         (Rules().process_group_word && lower == ToLowerCase(Rules().group_word));
}

int FindCurrency(std::string_view word, bool* is_singular) {
  const std::string wanted = ToUpperCase(word);
  if (wanted.empty()) return -1;
  const auto& currencies = Rules().currencies;
  for (std::size_t i = 0; i < currencies.size(); ++i) {
    const bool plural = ToUpperCase(currencies[i].plural) == wanted;
    if (!plural && ToUpperCase(currencies[i].name) != wanted) continue;
    if (is_singular != nullptr) *is_singular = !plural;
    return static_cast<int>(i);
  }
  return -1;
}

struct CNumStr::Reading : NumberReading {
  explicit Reading(std::string_view text) : NumberReading(ReadNumber(text)) {
    if (!amounts.empty()) digits = amounts[0].Digits();
    value = ValueOf(digits);
  }

  const Amount& First() const { return amounts[0]; }
  /// Whether this is one number with a size, and not a row of digits such as a year or a telephone
  /// number.
  bool HasSize() const {
    return amounts.size() == 1 && First().groups.size() <= 1 && value.has_value();
  }

  std::string digits;
  std::optional<BigNumber> value;
};

CNumStr::CNumStr(std::string_view text, bool at_sentence_start)
    : reading_(std::make_unique<const Reading>(text)),
      text_(text),
      at_sentence_start_(at_sentence_start) {
  kind = reading_->is_ordinal                                            ? NumberRules::kOrdinal
         : !reading_->amounts.empty() && reading_->First().currency >= 0 ? NumberRules::kMoney
                                                                         : NumberRules::kQuantity;
}

CNumStr::~CNumStr() = default;

const std::string& CNumStr::digits() const { return reading_->digits; }

const std::string& CNumStr::decimals() const {
  static const std::string none;
  return reading_->amounts.empty() ? none : reading_->First().decimals;
}

bool CNumStr::IsBareDigits() const {
  if (reading_->amounts.size() != 1) return false;
  const Amount& amount = reading_->First();
  return amount.unit == 1 && std::ranges::none_of(amount.groups, &DigitGroup::from_words);
}

bool CNumStr::IsInRange() const { return IsInRangeOf(std::clamp(kind, 0, 2)); }

bool CNumStr::IsInRangeOf(int number_kind) const {
  if (!reading_->HasSize() || !decimals().empty()) return false;
  const bool has_word = DerivedTable<NumberVocabulary>().HasWordFor(
      *reading_->value, number_kind == NumberRules::kOrdinal);
  if (IsBareDigits() && !has_word) return false;
  const auto& ranges = at_sentence_start_ ? Rules().write_out_at_start : Rules().write_out;
  // "Zero." is an answer in words.
  if (at_sentence_start_ && *reading_->value == 0) return ranges[number_kind] != 0;
  return LiesInRange(*reading_->value, ranges[number_kind]);
}

bool CNumStr::IsWrittenOut(int number_kind) const {
  return style == kByRange ? IsInRangeOf(number_kind) : style == kWrittenOut;
}

std::string CNumStr::Quantity() const {
  const Amount& amount = reading_->First();
  if (IsWrittenOut(NumberRules::kQuantity)) {
    if (std::string words = InWords(amount); !words.empty()) return words;
  }
  return Numerals(amount, NumberRules::kQuantity, group_digits, is_amount);
}

std::string CNumStr::Money() const {
  const int count = static_cast<int>(Rules().currencies.size());
  std::string text;
  for (const Amount& amount : reading_->amounts) {
    const bool is_first = &amount == &reading_->First();
    const int unit = is_first && currency >= 0 ? currency : std::max(amount.currency, 0);
    if (unit >= count) return Quantity();
    if (!is_first) text += ' ';
    // In "five dollars 20", the number behind the sum has no unit, so it isn't money.
    text += is_first || amount.currency >= 0
                ? MoneyAmount(amount, Rules().currencies[unit])
                : Numerals(amount, NumberRules::kQuantity, group_digits, false);
  }
  return text;
}

std::string CNumStr::MoneyAmount(const Amount& amount, const CCurrency& unit) const {
  const auto name_for = [&](const CCurrency& named, std::string_view digits) {
    return ' ' + (singular_currency || digits == "1" ? named.name : named.plural);
  };
  const std::string digits = amount.Digits();
  if (IsWrittenOut(NumberRules::kMoney)) {
    Amount whole = amount;
    const int minor = reading_->minor_currency;
    if (minor >= 0) whole.decimals.clear();
    std::string words = InWords(whole);
    if (!words.empty()) {
      words += name_for(unit, whole.decimals.empty() && whole.unit == 1 ? digits : "");
      if (minor < 0) return words;
      const std::string rest = DigitsOf(ValueOf(amount.decimals).value_or(0));
      return words + ' ' + Rules().group_word + ' ' + InWords(Amount{.groups = {{rest}}}) +
             name_for(Rules().currencies[minor], rest);
    }
  }
  Amount written = amount;
  if (written.decimals.size() == 1 && written.unit == 1) written.decimals += '0';
  const std::string numerals = Numerals(written, NumberRules::kMoney, group_digits, true);
  if (unit.symbol.empty()) return numerals + name_for(unit, numerals);
  std::string text = unit.symbol;
  if (!ReplaceAll(text, "^", numerals)) text += numerals;
  return text;
}

std::string CNumStr::Ordinal() const {
  const Amount& amount = reading_->First();
  if (reading_->HasSize() && amount.decimals.empty() && IsWrittenOut(NumberRules::kOrdinal)) {
    std::string words = DerivedTable<NumberVocabulary>().InOrdinalWords(*reading_->value);
    if (!words.empty()) return words;
  }
  const std::string digits = PlainDigits(amount);
  if (!amount.decimals.empty()) return digits;
  const bool group = group_digits && amount.groups.size() == 1;
  return (group ? WithThousandsSymbols(digits) : digits) + OrdinalSuffix(digits);
}

std::string CNumStr::Roman(bool small_letters) const {
  constexpr unsigned kTooGreat = 4000;
  const auto value = reading_->value;
  const Amount& amount = reading_->First();
  if (!value || *value == 0 || *value >= kTooGreat || !amount.decimals.empty()) {
    return PlainDigits(amount);
  }
  const std::string numeral = RomanNumeral(static_cast<unsigned>(*value));
  return small_letters ? ToLowerCase(numeral) : numeral;
}

std::string CNumStr::Date() const {
  const auto& groups = reading_->First().groups;
  if (month_names) {
    if (std::string date = DateWithMonth(groups); !date.empty()) return date;
  }
  const std::string& form = Rules().templates[0];
  return FillTemplate(form.empty() ? "##/##/##" : form, groups);
}

std::string CNumStr::FollowingMonth(bool ordinal_day) const {
  constexpr std::size_t kYear = 4;
  DayAndYear date = SplitDayAndYear(reading_->First().groups);
  if (date.day.empty() && date.year.size() > kYear) return Quantity();  // "in June 12,019 men came"
  if (ordinal_day && !date.day.empty()) date.day += OrdinalSuffix(date.day);
  return date.day.empty() || date.year.empty() ? date.day + date.year : date.day + ", " + date.year;
}

std::string CNumStr::Convert(int form) const {
  if (!reading_->is_whole || reading_->amounts.empty()) return text_;
  if (form == kMoney) return Money();
  if (reading_->amounts.size() > 1) return text_;
  const Amount& amount = reading_->First();
  if (form == kOrdinal && !amount.groups.empty()) return Ordinal();
  if (form == kRoman || form == kSmallRoman) return Roman(lower_case_roman || form == kSmallRoman);
  if (form == kQuantity) return Quantity();
  // The other forms have no place for decimals, and none may get lost.
  if (form == kGeneric || amount.groups.empty() || !amount.decimals.empty()) {
    return PlainDigits(amount);
  }
  const auto& templates = Rules().templates;
  switch (form) {
    case kPhone:
      return FillTemplate(templates[10].empty() ? "(###)###-####" : templates[10], amount.groups,
                          true);
    case kSocialSecurity:
      return FillTemplate("###-##-####", amount.groups);
    case kZipCode:
      return FillTemplate("#####-####", amount.groups);
    case kTime: {
      const std::string time = ClockTime(amount.groups, Rules());
      return time.empty() ? PlainDigits(amount) : time;
    }
    case kDate:
      return Date();
    case kDayAndYear:
      return FollowingMonth(false);
    case kOrdinalDayAndYear:
      return FollowingMonth(true);
    default:
      break;
  }
  if (form < kFirstTemplate || form > kLastTemplate) return Quantity();
  return FillTemplate(templates[form - kFirstTemplate + 1], amount.groups);
}

}  // namespace quorvex
