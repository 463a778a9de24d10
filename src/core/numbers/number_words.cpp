#include "core/numbers/number_words.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

constexpr int kThirty = 21;
constexpr int kPowers = 10;
constexpr int kOrdinals = NumberRules::kFirstOrdinal - 1;  ///< the index that "zeroth" would have

/// The index of the word for a value below 100 that has one of its own.
constexpr int PlaceOf(int value) { return value <= 20 ? value : kThirty + value / 10 - 3; }

constexpr BigNumber PowerAt(int place) {
  BigNumber power = 1;
  for (int i = NumberRules::kThousand; i <= place; ++i) power *= 1000;
  return power;
}

NumberWord WordAt(int place) {
  NumberWord word;
  if (place >= NumberRules::kFirstOrdinal) {
    word = WordAt(place - kOrdinals);
    word.is_ordinal = true;
  } else if (place >= NumberRules::kThousand) {
    word = {NumberWord::kPower, PowerAt(place), false};
  } else if (place == NumberRules::kHundred) {
    word = {NumberWord::kHundred, 100, false};
  } else {
    word.value = place < kThirty ? place : 10 * (place - kThirty + 3);
  }
  return word;
}

}  // namespace

std::array<std::string, NumberRules::kWords> NumberRules::EnglishWords() {
  return {"zero",        "one",           "two",           "three",        "four",
          "five",        "six",           "seven",         "eight",        "nine",
          "ten",         "eleven",        "twelve",        "thirteen",     "fourteen",
          "fifteen",     "sixteen",       "seventeen",     "eighteen",     "nineteen",
          "twenty",      "thirty",        "forty",         "fifty",        "sixty",
          "seventy",     "eighty",        "ninety",        "hundred",      "thousand",
          "million",     "billion",       "trillion",      "quadrillion",  "quintillion",
          "sextillion",  "septillion",    "octillion",     "nonillion",    "first",
          "second",      "third",         "fourth",        "fifth",        "sixth",
          "seventh",     "eighth",        "ninth",         "tenth",        "eleventh",
          "twelfth",     "thirteenth",    "fourteenth",    "fifteenth",    "sixteenth",
          "seventeenth", "eighteenth",    "nineteenth",    "twentieth",    "thirtieth",
          "fortieth",    "fiftieth",      "sixtieth",      "seventieth",   "eightieth",
          "ninetieth",   "hundredth",     "thousandth",    "millionth",    "billionth",
          "trillionth",  "quadrillionth", "quintillionth", "sextillionth", "septillionth",
          "octillionth", "nonillionth"};
}

std::string DigitsOf(BigNumber value) {
  std::string digits;
  do {
    digits += static_cast<char>('0' + static_cast<int>(value % 10));
    value /= 10;
  } while (value != 0);
  return {digits.rbegin(), digits.rend()};
}

std::optional<BigNumber> ValueOf(std::string_view digits) {
  constexpr std::size_t kMostDigits = 36;
  if (digits.empty() || digits.size() > kMostDigits) return std::nullopt;
  BigNumber value = 0;
  for (const char c : digits) {
    if (!IsDigitChar(c)) return std::nullopt;
    value = value * 10 + static_cast<unsigned>(c - '0');
  }
  return value;
}

NumberVocabulary::NumberVocabulary(const LanguageRules& rules)
    : language_(rules.language), words_(rules.numbers.words) {
  for (int place = 0; place < NumberRules::kWords; ++place) {
    if (!words_[place].empty()) places_.emplace(ToLowerCase(words_[place]), place);
  }
  if (rules.language == kEnglish) places_.emplace("oh", 0);
}

std::optional<NumberWord> NumberVocabulary::Find(std::string_view word) const {
  const auto found = places_.find(ToLowerCase(word));
  if (found == places_.end()) return std::nullopt;
  return WordAt(found->second);
}

std::string NumberVocabulary::InWords(BigNumber value) const {
  if (value < 100) {
    const int small = static_cast<int>(value);
    if (small <= 20 || small % 10 == 0) return words_[PlaceOf(small)];
    return words_[PlaceOf(small - small % 10)] + '-' + words_[small % 10];
  }
  BigNumber power = 100;
  int place = NumberRules::kHundred;
  for (int i = 0; i < kPowers && PowerAt(NumberRules::kThousand + i) <= value; ++i) {
    place = NumberRules::kThousand + i;
    power = PowerAt(place);
  }
  const BigNumber count = value / power;
  if (count >= 1000) return {};
  std::string text = InWords(count) + ' ' + words_[place];
  if (value % power != 0) text += ' ' + InWords(value % power);
  return text;
}

std::string NumberVocabulary::InOrdinalWords(BigNumber value) const {
  std::string text = InWords(value);
  if (value == 0 || text.empty()) return text;
  const auto last = text.find_last_of(" -");
  const std::size_t start = last == std::string::npos ? 0 : last + 1;
  const auto place = places_.find(ToLowerCase(text.substr(start)));
  if (place == places_.end()) return text;
  return text.substr(0, start) + words_[place->second + kOrdinals];
}

bool NumberVocabulary::HasWordFor(BigNumber value, bool is_ordinal) const {
  if (language_ == kEnglish) return true;
  const bool has_own_word = value <= 20 || (value < 100 && value % 10 == 0);
  if (is_ordinal || value == 1 || !has_own_word) return false;
  // "six" is the same in French, so the word for 7 is compared instead.
  static const std::array<std::string, NumberRules::kWords> english = NumberRules::EnglishWords();
  const int place = PlaceOf(value == 6 ? 7 : static_cast<int>(value));
  return words_[place] != english[place];
}

std::string_view NumberVocabulary::RoundName(BigNumber value, BigNumber smallest,
                                             BigNumber& power) const {
  for (int place = NumberRules::kThousand + kPowers - 1; place >= NumberRules::kHundred; --place) {
    power = place == NumberRules::kHundred ? 100 : PowerAt(place);
    if (power < smallest) break;
    if (value >= power && value % power == 0 && value / power < 1000) return words_[place];
  }
  return {};
}

std::string_view NumberVocabulary::PowerName(BigNumber power) const {
  for (int place = NumberRules::kThousand; place < NumberRules::kThousand + kPowers; ++place) {
    if (PowerAt(place) == power) return words_[place];
  }
  return {};
}

}  // namespace quorvex
