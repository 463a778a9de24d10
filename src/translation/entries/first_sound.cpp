#include "translation/entries/first_sound.h"

#include <algorithm>
#include <array>
#include <string>

#include "core/language/language_rules.h"
#include "core/text/chars.h"

namespace quorvex {

namespace {

template <typename Predicate>
std::size_t CountFirst(std::string_view text, Predicate is) {
  return static_cast<std::size_t>(std::ranges::find_if_not(text, is) - text.begin());
}

/// Whether a word of capitals can be said as one: "NATO", "SWAT", but not "FBI" and "LAPD".
bool IsAcronym(std::string_view capitals) {
  constexpr std::string_view kShort = " HUD LAN RAM ROM SIM ";
  constexpr std::string_view kBeginnings = "SW SC SP ST SL SM SN FR FL SH ";
  constexpr std::size_t kLongestSpelled = 3;
  if (capitals.size() <= kLongestSpelled) {
    return kShort.find(' ' + std::string(capitals) + ' ') != std::string_view::npos;
  }
  const bool can_begin = IsVowelLetter(capitals[1]) ||
                         (IsVowelLetter(capitals[2]) &&
                          kBeginnings.find(capitals.substr(0, 2)) != std::string_view::npos);
  const bool can_end =
      IsVowelLetter(capitals.back()) || IsVowelLetter(capitals[capitals.size() - 2]);
  return can_begin && can_end;
}

/// Whether letters are said by their names: "FBI", "U.S.", "X-ray", "MRIs".
bool IsReadAsLetters(std::string_view text) {
  const std::size_t letters = CountFirst(text, [](char c) { return IsUpperLetter(c); });
  const std::string_view rest = text.substr(std::max<std::size_t>(letters, 1));
  if (letters <= 1) {
    const bool has_points = rest.size() > 2 && rest[0] == '.' && rest[2] == '.';
    return IsLetter(text.front()) &&
           (rest.empty() || rest[0] == '-' || has_points || IsDigitChar(rest[0]));
  }
  const bool ends = rest.empty() || !IsLetter(rest[0]) || rest == "s";
  return ends && !IsAcronym(text.substr(0, letters));
}

/// Whether a number is said with an "e" first: "8", "80,000", "11th", "18-year-old", "1812", but
/// not "110".
bool IsSaidWithE(std::string_view number) {
  const bool begins_in_teens = number.starts_with("11") || number.starts_with("18");
  return number.starts_with('8') || (begins_in_teens && CountFirst(number, IsDigitChar) != 3);
}

/// Whether an English word is said with a vowel first: "an hour", "an 8-year-old", "an FBI agent",
/// but "a union".
bool BeginsWithVowelSound(std::string_view text) {
  static constexpr std::array<std::string_view, 5> kSilentH = {"hour", "honest", "honor", "honour",
                                                               "heir"};
  static constexpr std::array<std::string_view, 25> kLikeConsonant = {
      "eu",   "ewe",  "once", "unanim", "unif", "unic", "unil", "union", "uniq",
      "unis", "unit", "univ", "uran",   "uret", "urin", "urol", "usa",   "use",
      "usu",  "uten", "uter", "util",   "utah", "utop", "ubiq"};
  constexpr std::string_view kVowelNames = "AEFHILMNORSX";
  if (text.size() > 1 && text.front() == '$') text.remove_prefix(1);
  if (IsDigitChar(text.front())) return IsSaidWithE(text);
  if (IsReadAsLetters(text)) return kVowelNames.find(ToUpperChar(text.front())) != text.npos;
  const std::string word = ToLowerCase(text);
  const auto begins = [&word](std::string_view start) { return word.starts_with(start); };
  if (std::ranges::any_of(kSilentH, begins)) return true;
  const bool is_one = begins("one") && (word.size() == 3 || !IsLetter(word[3]));
  return !is_one && std::ranges::none_of(kLikeConsonant, begins) && IsVowelLetter(text.front());
}

}  // namespace

bool BeginsWithVowel(std::string_view text) {
  if (text.size() > 1 && text.front() == '\\') text.remove_prefix(1);
  if (text.empty()) return false;
  return GetLanguageRules().language == kEnglish ? BeginsWithVowelSound(text)
                                                 : IsVowelLetter(text.front());
}

}  // namespace quorvex
