#include "translation/entries/tran_entry.h"

#include <algorithm>

#include "core/language/language_rules.h"
#include "core/language/word_class.h"
#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {

namespace {

/// The word class that goes with a unit's code; 0 where the text decides.
int ClassOfCode(const CTranEntry& unit) {
  switch (unit.code) {
    case TranCode::kTitle:
      return kPronoun;
    case TranCode::kWrittenNumber:
    case TranCode::kMagnitude:
    case TranCode::kOrdinalWord:
    case TranCode::kOrdinalMagnitude:
    case TranCode::kCurrencyWord:
    case TranCode::kNumberCommand:
      return kWrittenNumber;
    case TranCode::kDecimalPoint:
    case TranCode::kDigits:
    case TranCode::kOrdinalDigits:
    case TranCode::kOrdinalSuffixWord:
    case TranCode::kGlue:
      return kDigits;
    case TranCode::kSingularMeasure:
    case TranCode::kPluralMeasure:
      return kNoun;
    case TranCode::kPrefix:
      return kPrefixClass;
    case TranCode::kSuffix:
      return kSuffixClass;
    case TranCode::kParagraph:
      return unit.paragraph_format == 1 ? kQuestionEdge : kStatementEdge;
    case TranCode::kPrintCommand:
      return kStatementEdge;
    case TranCode::kCommaMark:
      return kComma;
    case TranCode::kDashMark:
      return kDash;
    case TranCode::kTerminalMark:
      return unit.text.starts_with('?') ? kQuestionEdge : kStatementEdge;
    default:
      return unit.glue ? kDigits : kUnknownClass;
  }
}

int ClassOfText(std::string_view text, bool last_word) {
  const auto blank = text.find(' ');
  if (blank != std::string_view::npos) {
    if (!last_word) return GuessWordClass(text.substr(0, blank));
    return GuessWordClass(text.substr(text.find_last_of(" -'") + 1));
  }
  if (GetLanguageRules().language == kFrench) {
    const auto apostrophe = text.find('\'');
    if (apostrophe != std::string_view::npos) {
      if (const int elided = GuessWordClass(text.substr(0, apostrophe + 1))) return elided;
    }
  }
  return GuessWordClass(text);
}

}  // namespace

bool HasDigit(std::string_view text) {
  return std::ranges::any_of(text, [](char c) { return IsDigitChar(c); });
}

bool CTranEntry::HasWord() const {
  return std::ranges::any_of(text, [](char c) { return IsDigitChar(c) || IsLetter(c); });
}

int CTranEntry::CountAlternatives() const { return static_cast<int>(CountChar(text, '\\')); }

std::string CTranEntry::GetAlternative(int n) const {
  const std::vector<std::string> choices = SplitString(text, '\\');
  if (n <= 0 || n >= static_cast<int>(choices.size())) return "???";
  std::string choice = choices[static_cast<std::size_t>(n)];
  ReplaceAll(choice, "{<", "{");
  return choice.empty() ? "???" : choice;
}

std::pair<int, int> CTranEntry::GetNumbers() const {
  const std::vector<std::string> numbers = SplitString(text, ',');
  return {StringToInt(numbers[0]), numbers.size() > 1 ? StringToInt(numbers[1]) : 0};
}

int CTranEntry::GetWordClass(bool last_word) {
  if (word_class == kUnknownClass) word_class = ClassOfCode(*this);
  if (word_class == kUnknownClass) word_class = ClassOfText(text, last_word);
  return word_class;
}

void CTranEntry::FillTemplate(std::string_view pattern, std::string_view name) {
  name = NameForByLine(pattern, name);
  text.clear();
  for (std::size_t i = 0; i < pattern.size(); ++i) {
    if (pattern[i] != '{') {
      text += pattern[i];
    } else if (++i < pattern.size()) {
      if (pattern[i] == 'M') {
        text += CapitalizeWordStarts(name);
      } else if (pattern[i] == 'C') {
        text += name;
      } else {
        text += pattern[i];
      }
    }
  }
}

}  // namespace quorvex
