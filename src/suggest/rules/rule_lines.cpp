#include "suggest/rules/rule_lines.h"

#include <algorithm>
#include <utility>

#include "core/text/strings.h"
#include "settings/rules/rule_lists.h"

namespace quorvex {
namespace {

constexpr char kCaret = '^';

/// These two remove all such characters from one end of the text and return how many there were.
int CutLeading(std::string_view& text, char c) {
  int count = 0;
  for (; text.starts_with(c); ++count) text.remove_prefix(1);
  return count;
}

int CutTrailing(std::string_view& text, char c) {
  int count = 0;
  for (; text.ends_with(c); ++count) text.remove_suffix(1);
  return count;
}

bool CutFirst(std::string_view& text, char c) {
  if (!text.starts_with(c)) return false;
  text.remove_prefix(1);
  return true;
}

std::pair<std::string_view, std::string_view> SplitAtFirst(std::string_view text, char c) {
  const auto at = text.find(c);
  if (at == std::string_view::npos) return {text, {}};
  return {text.substr(0, at), text.substr(at + 1)};
}

std::string Carets(int count) { return std::string(static_cast<std::size_t>(count), kCaret); }

void ReadCondition(std::string_view inside_brackets, SpellingVariation& variation) {
  const bool is_equality = CutFirst(inside_brackets, '=');
  variation.condition =
      is_equality ? SpellingVariation::Condition::kEqualTo : SpellingVariation::Condition::kAnyOf;
  variation.condition_text = inside_brackets;
}

SpellingVariation ReadSuffixVariation(std::string_view text) {
  SpellingVariation variation;
  variation.deleted_letters = CutLeading(text, kCaret);
  if (CutFirst(text, '[')) {
    const auto [condition, rest] = SplitAtFirst(text, ']');
    ReadCondition(condition, variation);
    text = rest;
  }
  variation.doubles_letter = CutFirst(text, '&');
  variation.inserted = text;
  return variation;
}

SpellingVariation ReadPrefixVariation(std::string_view text) {
  SpellingVariation variation;
  variation.deleted_letters = CutTrailing(text, kCaret);
  if (const auto open = text.rfind('['); text.ends_with(']') && open != std::string_view::npos) {
    std::string condition(text.substr(open + 1, text.size() - open - 2));
    // In a prefix, the "=" may stand on either side of the letters; it is moved to the front.
    if (std::erase(condition, '=') > 0) condition.insert(0, "=");
    ReadCondition(condition, variation);
    text = text.substr(0, open);
  }
  variation.doubles_letter = text.ends_with('&');
  variation.inserted = text.substr(0, text.size() - variation.doubles_letter);
  return variation;
}

}  // namespace

TextSubstitution TextSubstitution::Read(std::string_view line) {
  std::string_view replacement = LineValue(line);
  const bool is_locked = CutTrailing(replacement, '!') > 0;
  return {std::string(LineKey(line)), std::string(replacement), is_locked};
}

std::string TextSubstitution::Line() const {
  return text + '=' + replacement + (is_locked ? "!" : "");
}

SuffixSpelling SuffixSpelling::Read(std::string_view line) {
  if (line.empty()) return {};
  auto [root, start] = SplitAtFirst(LineKey(line), '+');
  std::string_view added = LineValue(line);
  const Match match = CutLeading(root, '-') > 0 ? Match::kEndsWith : Match::kIsEqual;
  const int deleted = CutLeading(added, kCaret);
  return {match, std::string(root), std::string(start), deleted, std::string(added)};
}

std::string SuffixSpelling::Line() const {
  return (match == Match::kEndsWith ? "-" : "") + root + '+' + suffix_start + '=' +
         Carets(deleted_letters) + added;
}

SidedAffix SidedAffix::Read(std::string_view marked) {
  if (CutLeading(marked, kCaret) > 0) return {AffixSide::kSuffix, std::string(marked)};
  CutTrailing(marked, kCaret);
  return {AffixSide::kPrefix, std::string(marked)};
}

std::string SidedAffix::Marked() const {
  return side == AffixSide::kSuffix ? kCaret + text : text + kCaret;
}

SpellingVariation SpellingVariation::Read(std::string_view text, AffixSide side) {
  return side == AffixSide::kSuffix ? ReadSuffixVariation(text) : ReadPrefixVariation(text);
}

std::string SpellingVariation::Text(AffixSide side) const {
  std::string brackets;
  if (condition != Condition::kNone) {
    brackets = (condition == Condition::kEqualTo ? "[=" : "[") + condition_text + ']';
  }
  const std::string doubling = doubles_letter ? "&" : "";
  return side == AffixSide::kSuffix ? Carets(deleted_letters) + brackets + doubling + inserted
                                    : inserted + doubling + brackets + Carets(deleted_letters);
}

AffixDefinition AffixDefinition::Read(std::string_view line) {
  if (line.find('=') == std::string_view::npos) line = {};
  return {SidedAffix::Read(LineKey(line)), SplitString(LineValue(line), ',')};
}

std::string AffixDefinition::Line() const {
  std::string joined = JoinStrings(variations, ',');
  while (joined.ends_with(',')) joined.pop_back();
  return affix.Marked() + '=' + joined;
}

IntegralAffix IntegralAffix::Read(std::string_view line) {
  auto [added, tested] = SplitAtFirst(LineValue(line), ',');
  const Test test = CutFirst(tested, '+') ? Test::kOnePresent : Test::kNonePresent;
  return {SidedAffix::Read(LineKey(line)), std::string(added), test, std::string(tested)};
}

std::string IntegralAffix::Line() const {
  return affix.Marked() + '=' + added_keys + (test == Test::kOnePresent ? ",+" : ",") + tested_keys;
}

PhoneticSpelling PhoneticSpelling::Read(std::string_view line) {
  const auto [marked, variations] = SplitAtFirst(LineValue(line), '|');
  std::string basic(marked);
  const bool is_excluded = std::erase(basic, '*') > 0;
  const bool has_spelling = line.find('=') != std::string_view::npos;
  return {std::string(LineKey(line)), basic, has_spelling && !is_excluded, std::string(variations)};
}

std::string PhoneticSpelling::Line() const {
  return steno + '=' + basic + (basic.size() == 1 && !is_for_keyboard ? "*|" : "|") + variations;
}

}  // namespace quorvex
