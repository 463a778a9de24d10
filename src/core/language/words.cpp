#include "core/language/words.h"

#include <algorithm>
#include <array>

#include "core/language/language_rules.h"
#include "core/language/word_checker.h"
#include "core/language/word_class.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

template <typename Char>
bool IsPartOfWord(Char c) {
  return IsApostrophe(c) || IsWordChar(c);
}

bool IsNonCap(std::string_view word) { return IsNonCapWord(word); }
bool IsNonCap(std::u16string_view word) { return IsNonCapWord(WStringToStdString(word)); }

template <typename String>
String CapitalizeEach(String text) {
  using Char = typename String::value_type;
  for (std::size_t start = 0; start < text.size();) {
    std::size_t end = start;
    while (end < text.size() && IsPartOfWord(text[end])) ++end;
    const std::basic_string_view<Char> word(text.data() + start, end - start);
    if (!word.empty() && (start == 0 || !IsNonCap(word))) {
      std::size_t first = start;
      while (first + 1 < end && (IsApostrophe(text[first]) || text[first] == Char{'-'})) ++first;
      text[first] = ToUpperChar(text[first]);
    }
    start = end + 1;
  }
  return text;
}

template <typename String>
String LowerBehindCapitals(String text) {
  for (std::size_t i = text.size(); i-- > 1;) {
    if (IsUpperLetter(text[i - 1])) text[i] = ToLowerChar(text[i]);
  }
  return text;
}

template <typename String>
String WithoutSecondBy(String pattern, String name) {
  using Char = typename String::value_type;
  constexpr Char kBy[] = {Char{'B'}, Char{'Y'}, Char{' '}};
  constexpr auto kSameLetter = [](Char a, Char b) { return ToUpperChar(a) == b; };
  const bool has_two = !std::ranges::search(pattern, kBy, kSameLetter).empty() &&
                       std::ranges::equal(name.substr(0, std::size(kBy)), kBy, kSameLetter);
  return name.substr(has_two ? std::size(kBy) : 0);
}

/// Removes an elided word in front, since the speller knows "avocat" and not "l'avocat".
void CutElidedWord(std::string_view& word) {
  const auto apostrophe = word.find('\'');
  if (apostrophe != std::string_view::npos && apostrophe < word.size() / 2) {
    word.remove_prefix(apostrophe + 1);
  }
}

/// Nouns whose "f" becomes "ves" in the plural. Others must not be read so: "proves" isn't the
/// plural of "proof", nor "saves" of "safe".
constexpr std::array<std::string_view, 17> kNounsWithF = {
    "leaf", "loaf", "sheaf", "half",  "calf",  "elf",   "shelf", "self", "wolf",
    "life", "wife", "knife", "thief", "scarf", "dwarf", "hoof",  "wharf"};

std::string SingularWithF(std::string_view word) {
  if (!word.ends_with("ves")) return {};
  const std::string stem(word.substr(0, word.size() - 3));
  for (const std::string_view noun : kNounsWithF) {
    for (const std::string_view end : {"f", "fe"}) {
      if ((stem + std::string(end)).ends_with(noun)) return stem + std::string(end);
    }
  }
  return {};
}

std::string SingularOfWord(std::string_view word) {
  const std::string unchanged(word);
  if (word.size() < 4 || !word.ends_with('s') || word.ends_with("ss") || word.ends_with("us") ||
      word.ends_with("is") || GuessWordClass(word) >= kStatementEdge) {
    return unchanged;
  }
  if (std::string singular = SingularWithF(word); !singular.empty()) return singular;
  // In this order, "toes" and "cases" only lose their "s". That gives no word for "boxes" and
  // "cities", so they reach the other endings.
  struct {
    std::string_view plural, singular;
  } constexpr kEndings[] = {{"s", ""}, {"ies", "y"}, {"ves", "f"}, {"ves", "fe"}, {"es", ""}};
  for (const auto& ending : kEndings) {
    if (!word.ends_with(ending.plural)) continue;
    std::string singular(word.substr(0, word.size() - ending.plural.size()));
    singular += ending.singular;
    if (SpellCheckWord(singular)) return singular;
  }
  return unchanged;
}

/// The punctuation that may stand between two words, apart from quotation marks and brackets.
constexpr std::string_view kSeparators[] = {
    "",      " ",   ", ",   "; ", ": ",   ":  ", ".  ",  ". ",   "?  ",  "? ",
    "!  ",   "! ",  "-",    "--", " -- ", "-- ", " --",  "\x96", "\x97", " \x97 ",
    "\x97 ", ".",   "?",    "!",  ":",    ",",   "/",    " & ",  "&",    "%",
    "% ",    "%, ", "%.  ", "%.", "., ",  ".; ", ".?  ", ".?",   "...",  "... "};

constexpr std::string_view kUnbalanced[] = {"( ", "[ ", " )", " ]", " \" "};

}  // namespace

bool IsNonCapWord(std::string_view word) {
  const std::string wanted = ToUpperCase(word);
  for (const std::string& listed : SplitString(GetLanguageRules().uncapitalized_words, ',')) {
    if (!listed.empty() && ToUpperCase(TrimBlanks(listed)) == wanted) return true;
  }
  return false;
}

std::string CapitalizeWords(std::string_view text) { return CapitalizeEach(std::string(text)); }
std::u16string CapitalizeWords(std::u16string_view text) {
  return CapitalizeEach(std::u16string(text));
}

std::string CapitalizeWordStarts(std::string_view text) {
  return LowerBehindCapitals(std::string(text));
}
std::u16string CapitalizeWordStarts(std::u16string_view text) {
  return LowerBehindCapitals(std::u16string(text));
}

std::string_view NameForByLine(std::string_view pattern, std::string_view name) {
  return WithoutSecondBy(pattern, name);
}
std::u16string_view NameForByLine(std::u16string_view pattern, std::u16string_view name) {
  return WithoutSecondBy(pattern, name);
}

bool KeepsCapitalization(std::string_view word) {
  return word == "I" || word.starts_with("I'") || word == "Mr" || word == "Ms" || word == "Dr" ||
         !SpellCheckWord(ToLowerCase(word));
}

std::string_view WithoutPossessive(std::string_view word) {
  const std::string_view stem = word.substr(0, word.size() - (word.ends_with('s') ? 1 : 0));
  return !stem.empty() && IsApostrophe(stem.back()) ? stem.substr(0, stem.size() - 1) : word;
}

bool SpellCheckWord(std::string_view word, bool accept_digits) {
  if (word.empty()) return true;
  if (std::any_of(word.begin(), word.end(), [](char c) { return IsDigitChar(c); }) &&
      (accept_digits ||
       std::none_of(word.begin(), word.end(), [](char c) { return IsLetter(c); }))) {
    return true;
  }
  if (IsApostrophe(word.front())) word.remove_prefix(1);
  word = WithoutPossessive(word);
  if (GetLanguageRules().language == kFrench) CutElidedWord(word);
  return word.empty() || IsKnownWord(word);
}

std::string GetSingular(std::string_view text) {
  const auto blank = text.find_last_of(' ');
  const std::size_t start = blank == std::string_view::npos ? 0 : blank + 1;
  return std::string(text.substr(0, start)) + SingularOfWord(text.substr(start));
}

bool IsAcceptedPunctuation(std::string_view separator, bool at_paragraph_end) {
  constexpr std::string_view kLiteralMarks = "\x15\x16";
  constexpr std::string_view kLayoutCodes = "_\x11\x12\x13\x14";
  constexpr std::string_view kSetAside = "()[]\"\x93\x94\xAB\xBB$\xA3";
  std::string text;
  for (const char c : separator) {
    if (kLiteralMarks.find(c) == std::string_view::npos) text += c == '\x10' ? ' ' : c;
  }
  if (text.find_first_of(kLayoutCodes) != std::string::npos) return true;
  for (const std::string_view pair : kUnbalanced) {
    if (text.find(pair) != std::string::npos) return false;
  }
  std::erase_if(text, [&](char c) { return kSetAside.find(c) != std::string_view::npos; });
  if (at_paragraph_end) {
    text.erase(text.find_last_not_of(' ') + 1);
    if (text.empty() || text == "," || text == ";") return false;
  }
  return std::find(std::begin(kSeparators), std::end(kSeparators), text) != std::end(kSeparators);
}

}  // namespace quorvex
