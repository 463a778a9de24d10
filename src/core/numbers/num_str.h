#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace quorvex {

struct Amount;
struct CCurrency;

/// Whether the word belongs to numbers: it starts or ends with a digit, is a number word, a unit of
/// money, the decimal word or, if the user wants it so, the grouping word.
bool IsListedWord(std::string_view word);

/// The place of a currency by its plural or singular name; -1 if there is none.
int FindCurrency(std::string_view word, bool* is_singular = nullptr);

/// Stands in front of an ending that is to be raised: "1{xord}st".
inline constexpr std::string_view kRaisedEnding = "{xord}";

/// A number read from words, digits or both: "five hundred and 20 dollars". Its members say how it
/// is to be written; Convert writes it.
class CNumStr {
 public:
  /// The ways to write a number. Settings and files store their numbers.
  enum Form {
    kQuantity = 0,
    kMoney = 1,
    kOrdinal = 2,  ///< may hold kRaisedEnding
    kRoman = 3,
    kGeneric = 4,
    kPhone = 5,
    kSocialSecurity = 6,
    kZipCode = 7,
    kTime = 8,
    kDate = 9,
    kFirstTemplate = 10,  ///< the user's templates 1 to 9
    kLastTemplate = 18,
    kSmallRoman = 19,
    kDayAndYear = 20,         ///< for behind the name of a month: "5, 2024"
    kOrdinalDayAndYear = 21,  ///< the same with "5th, 2024"
  };
  enum Style { kByRange = 0, kWrittenOut = 1, kNumerals = 2 };

  explicit CNumStr(std::string_view text, bool at_sentence_start = false);
  ~CNumStr();

  int kind;  ///< NumberRules::Kind that was read; its ranges decide the style
  int style = kByRange;
  bool group_digits = true;
  bool is_amount = false;          ///< "25" "000" gets a comma, unlike a year or street number
  int currency = -1;               ///< index in the user's list; -1: the text's, or the first
  bool singular_currency = false;  ///< as in "a five dollar bill"
  bool month_names = false;        ///< write dates as "June 5, 2024"
  bool lower_case_roman = false;

  /// Digits before and behind the decimal symbol.
  const std::string& digits() const;
  const std::string& decimals() const;
  /// Whether the text had digits only, and no number words.
  bool IsBareDigits() const;
  /// Whether the user wants a number of this size and kind written out, and it has words.
  bool IsInRange() const;

  /// The number in one of the forms. When the text holds other words than those of a number, it is
  /// returned unchanged.
  std::string Convert(int form) const;

 private:
  struct Reading;

  bool IsInRangeOf(int number_kind) const;
  bool IsWrittenOut(int number_kind) const;
  std::string Quantity() const;
  std::string Money() const;
  std::string MoneyAmount(const Amount& amount, const CCurrency& unit) const;
  std::string Ordinal() const;
  std::string Roman(bool small_letters) const;
  std::string Date() const;
  std::string FollowingMonth(bool ordinal_day) const;

  std::unique_ptr<const Reading> reading_;
  std::string text_;
  bool at_sentence_start_;
};

}  // namespace quorvex
