#include "core/numbers/number_reader.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/language/derived_table.h"
#include "core/numbers/num_str.h"
#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

/// Joins number words to one number as long as they can follow each other, and otherwise begins a
/// new group. In "nineteen ninety-five", nothing can follow the "nineteen".
class Composer {
 public:
  void Take(const NumberWord& word, std::vector<DigitGroup>& groups) {
    if (word.role != NumberWord::kValue) TakeDigitsBack(groups);
    if (word.role == NumberWord::kHundred) {
      if (is_open_ && chunk_ >= 100) Close(groups);
      // "five thousand twelve hundred" is two numbers: 5000 and 1200.
      if (chunk_ * 100 >= last_power_) StartAgainWithChunk(groups);
      chunk_ = (chunk_ == 0 ? 1 : chunk_) * 100;
      room_ = 100;
    } else if (word.role == NumberWord::kPower) {
      if (word.value == last_power_) StartAgainWithChunk(groups);
      StartAgainBehindHundreds(groups);
      const BigNumber count = chunk_ == 0 && total_ == 0 ? 1 : chunk_;
      total_ =
          word.value > last_power_ ? (total_ + count) * word.value : total_ + count * word.value;
      last_power_ = room_ = word.value;
      chunk_ = 0;
      may_lack_hundred_ = true;
    } else {
      TakeValue(word.value, groups);
    }
    if (word.role != NumberWord::kValue) digit_behind_hundred_ = 0;
    is_open_ = true;
    last_was_digits_ = false;
  }

  /// Takes a number in digits. It can be added to words before it, as in "5 hundred 20", but not to
  /// other digits.
  void TakeDigits(const std::string& digits, std::vector<DigitGroup>& groups) {
    if (last_was_digits_ && !added_digits_.empty() && digits.size() == 1) {
      GoOnWithDigits(digits, groups);
      return;
    }
    const auto value = ValueOf(digits);
    if (value && !last_was_digits_) AddMissingHundred(*value);
    if (value && is_open_ && !last_was_digits_ && *value != 0 && *value < room_) {
      if (room_ >= 100 && digits.size() == 1) added_digits_ = digits;
      room_for_digits_ = room_;
      TakeValue(*value, groups);
    } else {
      Close(groups);
      if (!value) {
        groups.push_back({digits, false});
        return;
      }
      TakeValue(*value, groups);
      written_ = digits;
    }
    is_open_ = true;
    last_was_digits_ = true;
  }

  /// "four thousand and two fifty" are two amounts.
  void TakeGroupWord() { may_lack_hundred_ = false; }

  void Close(std::vector<DigitGroup>& groups) {
    if (is_open_) {
      const std::string digits = DigitsOf(total_ + chunk_);
      // Digits to which nothing was added are kept as they were written, with their zeros in front.
      const bool as_written = !written_.empty() && ValueOf(written_) == total_ + chunk_;
      groups.push_back({as_written ? written_ : digits, !as_written});
    }
    *this = {};
  }

 private:
  /// Joins single digits in front of a word such as "thousand": 6 and 0 are sixty thousand.
  void TakeDigitsBack(std::vector<DigitGroup>& groups) {
    const bool is_digit = written_.size() == 1;
    while (last_was_digits_ && total_ == 0 && ValueOf(written_) == chunk_ && !groups.empty() &&
           !groups.back().from_words &&
           (chunk_ == 0 || (is_digit && groups.back().digits.size() == 1))) {
      written_.insert(0, groups.back().digits);
      groups.pop_back();
      chunk_ = ValueOf(written_).value_or(0);
    }
  }

  /// Closes the number in front of the last part, as between "five thousand" and "six thousand".
  void StartAgainWithChunk(std::vector<DigitGroup>& groups) {
    const BigNumber chunk = chunk_;
    chunk_ = 0;
    Close(groups);
    chunk_ = chunk;
  }

  /// Closes the number behind the hundreds, as between "fifteen hundred" and "two thousand".
  void StartAgainBehindHundreds(std::vector<DigitGroup>& groups) {
    const BigNumber rest = chunk_ % 100;
    if (chunk_ < 1000 || rest == 0 || !written_.empty()) return;
    chunk_ -= rest;
    Close(groups);
    chunk_ = rest;
  }

  /// Separates the last digit from the number, since it begins a row of digits that are read out,
  /// as the first of the fives in "eight hundred five five five".
  void ReadOutDigit(std::vector<DigitGroup>& groups) {
    const std::string digit = DigitsOf(digit_behind_hundred_);
    chunk_ -= digit_behind_hundred_;
    Close(groups);
    groups.push_back({digit, true});
  }

  /// Takes one more digit behind one that was added to words. "two thousand" 2 1 has room for it
  /// and is 2021; "eight hundred" 5 5 5 hasn't.
  void GoOnWithDigits(const std::string& digits, std::vector<DigitGroup>& groups) {
    const std::string longer = added_digits_ + digits;
    chunk_ -= *ValueOf(added_digits_);
    digit_behind_hundred_ = 0;
    if (const auto value = ValueOf(longer); value && *value < room_for_digits_) {
      chunk_ += *value;
      added_digits_ = longer;
      return;
    }
    Close(groups);
    TakeDigits(longer, groups);
  }

  /// Behind a thousand, a digit in front of a number of two digits counts hundreds: "two thousand
  /// one fifty".
  void AddMissingHundred(BigNumber value) {
    const bool may_count_hundreds =
        may_lack_hundred_ && last_power_ == 1000 && chunk_ > 0 && chunk_ < 10;
    if (!may_count_hundreds || value < 10 || value >= 100) return;
    chunk_ *= 100;
    room_ = 100;
  }

  void TakeValue(BigNumber value, std::vector<DigitGroup>& groups) {
    AddMissingHundred(value);
    const bool is_digit = value < 10;
    if (is_digit && digit_behind_hundred_ != 0) ReadOutDigit(groups);
    if (is_open_ && (value == 0 || value >= room_)) Close(groups);
    digit_behind_hundred_ = is_digit && room_ == 100 ? value : 0;
    chunk_ += value;
    const bool is_round_ten = value >= 20 && value < 100 && value % 10 == 0;
    room_ = is_round_ten ? 10 : 0;
  }

  BigNumber total_ = 0;  ///< the number up to its last thousand, million and so on
  BigNumber chunk_ = 0;  ///< the part behind that
  BigNumber last_power_ = ~BigNumber{0};
  BigNumber room_ = 0;                  ///< only a smaller value can still be added
  BigNumber digit_behind_hundred_ = 0;  ///< the last word, if it was a digit behind a hundred
  bool is_open_ = false;
  bool may_lack_hundred_ = true;
  bool last_was_digits_ = false;
  std::string written_;
  std::string added_digits_;  ///< digits that were added to words
  BigNumber room_for_digits_ = 0;
};

class Reader {
 public:
  explicit Reader(const NumberRules& rules)
      : rules_(rules), vocabulary_(DerivedTable<NumberVocabulary>()) {}

  NumberReading Read(std::string_view text) {
    std::string piece;
    for (const char c : text) {
      if (IsBetweenPieces(c)) {
        TakePiece(piece);
        piece.clear();
      } else {
        piece += c;
      }
    }
    TakePiece(piece);
    CloseAmount();
    MergeMinorUnits();
    return std::move(reading_);
  }

 private:
  bool IsBetweenPieces(char c) const {
    return IsSpaceOrLockspace(static_cast<unsigned char>(c)) || c == rules_.time_symbol ||
           std::string_view("-/()\x96\t").find(c) != std::string_view::npos;
  }

  void TakePiece(std::string piece) {
    const bool is_symbol = piece.size() == 1 && piece.front() == rules_.decimal_symbol;
    while (!is_symbol && piece.ends_with(',')) piece.pop_back();
    TakeCurrencySymbol(piece);
    if (piece.empty()) return;
    if (EqualsWord(piece, rules_.group_word)) {
      composer_.TakeGroupWord();
      return;
    }
    if (IsDecimalMark(piece)) {
      BeginDecimals();
    } else if (IsDigitChar(piece.front()) || piece.front() == rules_.decimal_symbol) {
      TakeDigits(piece);
    } else if (const auto word = vocabulary_.Find(piece)) {
      TakeWord(*word);
    } else if (const int currency = FindCurrency(piece); currency >= 0) {
      amount_.currency = currency;
      CloseAmount();
    } else {
      reading_.is_whole = false;
    }
  }

  static bool EqualsWord(std::string_view piece, std::string_view word) {
    return !word.empty() && ToLowerCase(piece) == ToLowerCase(word);
  }

  /// Whether a piece is the decimal mark: "point", "." or "point.", as the translator may join
  /// them.
  bool IsDecimalMark(std::string_view piece) const {
    if (piece.size() > 1 && piece.back() == rules_.decimal_symbol) piece.remove_suffix(1);
    return EqualsWord(piece, rules_.decimal_word) ||
           piece == std::string_view(&rules_.decimal_symbol, 1);
  }

  void TakeCurrencySymbol(std::string& piece) {
    for (std::size_t i = 0; i < rules_.currencies.size(); ++i) {
      std::string symbol = rules_.currencies[i].symbol;
      std::erase(symbol, '^');
      symbol = TrimBlanks(symbol);
      if (symbol.empty() || piece.size() < symbol.size()) continue;
      // "kr" may begin the word "kronor".
      if (IsLetter(symbol.front()) && piece != symbol && std::ranges::none_of(piece, IsDigitChar)) {
        continue;
      }
      if (piece.starts_with(symbol)) {
        piece.erase(0, symbol.size());
      } else if (piece.ends_with(symbol)) {
        piece.resize(piece.size() - symbol.size());
      } else {
        continue;
      }
      amount_.currency = static_cast<int>(i);
      return;
    }
  }

  void TakeDigits(const std::string& piece) {
    std::string digits;
    std::size_t i = 0;
    for (; i < piece.size(); ++i) {
      if (IsDigitChar(piece[i])) {
        digits += piece[i];
      } else if (piece[i] != rules_.thousands_symbol) {
        break;
      }
    }
    if (!digits.empty()) AddDigits(digits);
    if (i == piece.size()) return;
    const std::string rest = piece.substr(i);
    if (rest.front() == rules_.decimal_symbol) {
      BeginDecimals();
      if (rest.size() > 1) TakePiece(rest.substr(1));
    } else if (IsOrdinalSuffix(rest)) {
      reading_.is_ordinal = true;
    } else {
      reading_.is_whole = false;
    }
  }

  bool IsOrdinalSuffix(const std::string& text) const {
    for (const std::string& suffix : rules_.ordinal_suffixes) {
      if (EqualsWord(text, suffix)) return true;
    }
    return false;
  }

  void AddDigits(const std::string& digits) {
    if (in_decimals_) {
      decimal_composer_.TakeDigits(digits, decimal_groups_);
    } else {
      composer_.TakeDigits(digits, amount_.groups);
    }
  }

  void TakeWord(const NumberWord& word) {
    if (word.is_ordinal) reading_.is_ordinal = true;
    if (!in_decimals_) {
      composer_.Take(word, amount_.groups);
    } else if (word.role == NumberWord::kPower) {
      amount_.unit = word.value;
    } else {
      decimal_composer_.Take(word, decimal_groups_);
    }
  }

  /// Begins the decimals. A number such as "4.2.1", the section of a contract, has more than one
  /// point.
  void BeginDecimals() {
    CloseGroup();
    if (!amount_.decimals.empty()) amount_.decimals += rules_.decimal_symbol;
    in_decimals_ = true;
  }

  void CloseGroup() {
    composer_.Close(amount_.groups);
    decimal_composer_.Close(decimal_groups_);
    for (const DigitGroup& group : decimal_groups_) amount_.decimals += group.digits;
    decimal_groups_.clear();
  }

  void CloseAmount() {
    CloseGroup();
    if (!amount_.groups.empty() || !amount_.decimals.empty()) {
      reading_.amounts.push_back(std::move(amount_));
    } else if (amount_.currency >= 0 && reading_.amounts.empty()) {
      reading_.is_whole = false;
    }
    amount_ = {};
    in_decimals_ = false;
  }

  /// Joins two amounts such as "five dollars and ten cents" to one of 5.10.
  void MergeMinorUnits() {
    if (reading_.amounts.size() != 2) return;
    Amount& whole = reading_.amounts[0];
    const Amount& minor = reading_.amounts[1];
    if (whole.currency < 0 || minor.currency < 0 || !whole.decimals.empty() ||
        !minor.decimals.empty()) {
      return;
    }
    const double ratio =
        rules_.currencies[whole.currency].Worth() / rules_.currencies[minor.currency].Worth();
    if (!std::isfinite(ratio) || ratio <= 1) return;
    const auto places = static_cast<std::size_t>(std::lround(std::log10(ratio)));
    const std::string digits = minor.Digits();
    if (std::abs(std::pow(10, places) / ratio - 1) > 1e-6 || digits.size() > places) return;
    whole.decimals.assign(places, '0');
    whole.decimals.replace(places - digits.size(), digits.size(), digits);
    reading_.minor_currency = minor.currency;
    reading_.amounts.pop_back();
  }

  const NumberRules& rules_;
  const NumberVocabulary& vocabulary_;
  NumberReading reading_;
  Amount amount_;
  bool in_decimals_ = false;
  Composer composer_;
  Composer decimal_composer_;
  std::vector<DigitGroup> decimal_groups_;
};

std::size_t CountGroups(std::string_view text) {
  std::size_t count = 0;
  for (const Amount& amount : ReadNumber(text).amounts) count += amount.groups.size();
  return count;
}

bool IsGroupWord(std::string_view word) { return word == GetLanguageRules().numbers.group_word; }

bool IsMagnitude(std::string_view word) {
  const auto found = DerivedTable<NumberVocabulary>().Find(word);
  return found && found->role != NumberWord::kValue;
}

using Words = std::vector<std::string>;
/// A function that tells whether a number may end in front of the word at `next`.
using MayEnd = bool (*)(const Words& words, std::size_t next);

bool IsAtLinkOrBehindMoney(const Words& words, std::size_t next) {
  return IsGroupWord(words[next]) || FindCurrency(words[next - 1]) >= 0;
}

/// Whether a number may end between the words as in "five thousand, six thousand", where each has a
/// magnitude of its own.
bool IsBetweenMagnitudes(const Words& words, std::size_t next) {
  return IsMagnitude(words[next - 1]) && !IsMagnitude(words[next]) && !IsGroupWord(words[next]) &&
         std::any_of(words.begin() + static_cast<std::ptrdiff_t>(next), words.end(), IsMagnitude);
}

/// Cuts a text into numbers: where `may_end` allows it and the following words don't continue the
/// number.
Words CutNumbers(std::string_view text, MayEnd may_end) {
  const Words words = SplitString(text, ' ');
  Words stretches;
  for (std::size_t i = 0; i < words.size(); ++i) {
    if (i == 0 || may_end(words, i)) {
      stretches.push_back(words[i]);
    } else {
      stretches.back() += ' ' + words[i];
    }
  }
  Words numbers;
  for (const std::string& stretch : stretches) {
    if (!numbers.empty() && ContinuesNumber(numbers.back(), stretch)) {
      numbers.back() += ' ' + stretch;
    } else {
      numbers.push_back(stretch);
    }
  }
  return numbers;
}

bool HasMagnitude(std::string_view text) {
  return std::ranges::any_of(SplitString(text, ' '), IsMagnitude);
}

/// The index at which the second of two numbers in a row begins. Of all possible places it is the
/// one that makes them most alike: "two thousand eight | two thousand nine", "one hundred and fifty
/// | one hundred and sixty". npos if there are no two numbers.
std::size_t FindSecondNumber(std::string_view text) {
  std::size_t best = text.npos;
  double nearest = HUGE_VAL;
  for (auto end = text.find(' '); end != text.npos; end = text.find(' ', end + 1)) {
    const std::string_view first = text.substr(0, end), second = text.substr(end + 1);
    if (CountGroups(first) != 1) break;
    const std::string_view next = second.substr(0, second.find(' '));
    const bool begins_number = ValueOfWords(next) != 0 && !IsMagnitude(next) &&
                               !IsGroupWord(first.substr(first.rfind(' ') + 1));
    const bool are_numbers =
        begins_number && HasMagnitude(first) && HasMagnitude(second) && CountGroups(second) == 1;
    if (!are_numbers) continue;
    const double distance = std::abs(std::log(static_cast<double>(ValueOfWords(first))) -
                                     std::log(static_cast<double>(ValueOfWords(second))));
    if (distance >= nearest) continue;
    nearest = distance;
    best = end + 1;
  }
  return best;
}

/// Corrects two numbers that were separated behind the first magnitude: "two thousand" and "eight
/// two thousand nine" become "two thousand eight" and "two thousand nine".
void MoveStart(std::string& low, std::string& high) {
  const std::string all = low + ' ' + high;
  const std::size_t start = FindSecondNumber(all);
  if (start == all.npos) return;
  low = all.substr(0, start - 1);
  high = all.substr(start);
}

/// "ten thousand" and "twenty five thousand dollars"
bool AreRoundAmounts(std::string_view low, std::string_view high) {
  constexpr double kMostTimes = 10;
  const auto last = high.rfind(' ');
  const bool has_unit = last != high.npos && FindCurrency(high.substr(last + 1)) >= 0;
  if (has_unit) high.remove_suffix(high.size() - last);
  const auto is_round = [](std::string_view number) {
    return CountGroups(number) == 1 && IsMagnitude(number.substr(number.rfind(' ') + 1));
  };
  if (!is_round(low) || !is_round(high)) return false;
  const auto first = static_cast<double>(ValueOfWords(low));
  const auto second = static_cast<double>(ValueOfWords(high));
  return first < second && second < kMostTimes * first;
}

}  // namespace

bool ContinuesNumber(std::string_view number, std::string_view more) {
  return CountGroups(std::string(number).append(" ").append(more)) == CountGroups(number);
}

bool TakesGroupWord(std::string_view word) { return IsMagnitude(word) || FindCurrency(word) >= 0; }

std::vector<std::string> SplitGroups(std::string_view text) {
  return CutNumbers(text, [](const Words&, std::size_t) { return true; });
}

std::vector<SaidNumber> SplitNumbers(std::string_view text) {
  const std::string link = GetLanguageRules().numbers.group_word + ' ';
  const bool are_several = CountGroups(text) > 1;
  const auto linked = text.find(' ' + link);
  if (are_several && linked != text.npos) {
    const std::string_view low = text.substr(0, linked);
    const std::string_view high = text.substr(linked + link.size() + 1);
    // Nobody means 10,020 and 5,000.
    if (AreRoundAmounts(low, high)) {
      return {{"", std::string(low)}, {' ' + link, std::string(high)}};
    }
  }
  const std::size_t second = are_several ? FindSecondNumber(text) : text.npos;
  if (second != text.npos) {
    return {{"", std::string(text.substr(0, second - 1))}, {" ", std::string(text.substr(second))}};
  }
  std::vector<SaidNumber> numbers;
  for (std::string& linked : CutNumbers(text, IsAtLinkOrBehindMoney)) {
    std::string before = numbers.empty() ? "" : " ";
    if (!numbers.empty() && linked.starts_with(link)) {
      before += link;
      linked.erase(0, link.size());
    }
    Words row = CutNumbers(linked, IsBetweenMagnitudes);
    for (std::size_t i = 1; i < row.size(); ++i) MoveStart(row[i - 1], row[i]);
    for (std::string& number : row) {
      numbers.push_back({std::exchange(before, " "), std::move(number)});
    }
  }
  return numbers;
}

std::string Amount::Digits() const {
  std::string digits;
  for (const DigitGroup& group : groups) digits += group.digits;
  return digits;
}

NumberReading ReadNumber(std::string_view text) {
  return Reader(GetLanguageRules().numbers).Read(text);
}

BigNumber ValueOfWords(std::string_view text) {
  const NumberReading reading = ReadNumber(text);
  return reading.amounts.empty() ? 0 : ValueOf(reading.amounts[0].Digits()).value_or(0);
}

}  // namespace quorvex
