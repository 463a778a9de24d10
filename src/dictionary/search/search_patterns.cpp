#include "dictionary/search/search_patterns.h"

#include "core/text/strings.h"

namespace quorvex {
namespace {

using Kind = PatternPiece::Kind;
using Times = PatternPiece::Times;

std::string Escape(std::string_view text, std::string_view special) {
  std::string escaped;
  for (const char c : text) {
    if (special.find(c) != special.npos) escaped += '\\';
    escaped += c;
  }
  return escaped;
}

std::string AnyOfWords(std::span<const std::string> words) {
  std::vector<std::string> whole_words;
  for (const std::string& word : words) {
    if (!word.empty()) whole_words.push_back("\\b" + word + "\\b");
  }
  return JoinStrings(whole_words, '|');
}

std::string Repetition(const PatternPiece& piece) {
  const std::string number = std::to_string(piece.number);
  switch (piece.times) {
    case Times::kAny:
      return "*";
    case Times::kAtLeastOnce:
      return "+";
    case Times::kExactly:
      return '{' + number + '}';
    case Times::kAtLeast:
      return '{' + number + ",}";
    case Times::kBetween:
      return '{' + number + ',' + std::to_string(piece.maximum) + '}';
    default:
      return {};
  }
}

bool EndsInAnchor(std::string_view pattern) {
  if (!pattern.ends_with('$')) return false;
  pattern.remove_suffix(1);
  const std::size_t backslashes = pattern.size() - (pattern.find_last_not_of('\\') + 1);
  return backslashes % 2 == 0;
}

}  // namespace

std::string SearchShortcut::PatternFor(std::string_view typed,
                                       std::span<const std::string> number_words) const {
  if (pattern.empty()) return EscapeRegex(typed);
  std::string filled = pattern;
  if (!ReplaceAll(filled, kTyped, EscapeRegex(typed))) {
    ReplaceAll(filled, kNumberWords, AnyOfWords(number_words));
  }
  return filled;
}

std::vector<SearchShortcut> ReadShortcuts(const std::vector<std::string>& lines) {
  std::vector<SearchShortcut> shortcuts;
  for (const std::string& line : lines) {
    const std::size_t equals = line.find('=');
    if (equals != line.npos) shortcuts.push_back({line.substr(0, equals), line.substr(equals + 1)});
  }
  return shortcuts;
}

std::string EscapeRegex(std::string_view text) { return Escape(text, "\\[^$.|?*+(){}"); }

std::optional<std::string_view> PatternPiece::TextOf(Kind kind) {
  static constexpr std::string_view kFromRangeOn[] = {"-",   "-",   ".",   "\\w",
                                                      "\\d", "\\W", "\\D", "\\b"};
  if (kind < Kind::kRange) return {};
  return kFromRangeOn[static_cast<int>(kind) - static_cast<int>(Kind::kRange)];
}

std::optional<std::string> PatternPiece::ToPattern() const {
  const bool is_range = kind == Kind::kRange || kind == Kind::kNotInRange;
  if (is_range && text.find('-') == text.npos) return {};
  // Apostrophes aren't escaped: behind a backslash, one would mean the end of the text.
  std::string piece = TakesText() ? Escape(text, "\\[^$.|?*+()") : text;
  if (kind == Kind::kOneOf || kind == Kind::kRange) return '[' + piece + ']' + Repetition(*this);
  if (kind == Kind::kNoneOf || is_range) return "[^" + piece + ']' + Repetition(*this);
  const bool is_single = piece.size() == 1 || (piece.size() == 2 && piece[0] == '\\');
  if (!is_single && times > Times::kOnce) piece = '(' + piece + ')';
  return piece + Repetition(*this);
}

std::string AnchorStart(std::string pattern, bool anchored) {
  pattern.erase(0, pattern.find_first_not_of('^'));
  return anchored ? '^' + pattern : pattern;
}

std::string AnchorEnd(std::string pattern, bool anchored) {
  while (EndsInAnchor(pattern)) pattern.pop_back();
  return anchored ? pattern + '$' : pattern;
}

}  // namespace quorvex
