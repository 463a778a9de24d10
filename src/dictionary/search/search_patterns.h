#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

// Turns the user's choices in the search dialogs into regular expressions.

/// A named search from the user's lists. Its pattern may hold one of these placeholders.
struct SearchShortcut {
  static constexpr std::string_view kTyped = "{}";
  static constexpr std::string_view kBuilt = "{c}";
  static constexpr std::string_view kNumberWords = "{w}";

  std::string name;
  std::string pattern;

  bool Has(std::string_view place) const { return pattern.find(place) != pattern.npos; }
  /// The pattern with its placeholder filled in. The typed text is taken literally. An empty
  /// pattern consists of just that text.
  std::string PatternFor(std::string_view typed, std::span<const std::string> number_words) const;
};

/// Reads lines of the form "name=pattern"; others are left out.
std::vector<SearchShortcut> ReadShortcuts(const std::vector<std::string>& lines);

std::string EscapeRegex(std::string_view text);

/// One step of the search builder. The values of both enums are the rows of the lists that the user
/// chooses from.
struct PatternPiece {
  enum class Kind {
    kNone,
    kText,
    kOneOf,
    kNoneOf,
    kRange,
    kNotInRange,
    kAny,
    kWordCharacter,
    kDigit,
    kNoWordCharacter,
    kNoDigit,
    kWordBoundary,
  };
  enum class Times { kNone, kOnce, kAny, kAtLeastOnce, kExactly, kAtLeast, kBetween };

  Kind kind = Kind::kNone;
  std::string text;
  Times times = Times::kNone;
  int number = 0;
  int maximum = 0;

  bool TakesText() const { return kind <= Kind::kNotInRange; }
  /// The text that the choice of a kind puts into the field; nothing when the field keeps what it
  /// has.
  static std::optional<std::string_view> TextOf(Kind kind);
  /// The step as a regular expression; nothing for a range without a hyphen.
  std::optional<std::string> ToPattern() const;
};

std::string AnchorStart(std::string pattern, bool anchored);
std::string AnchorEnd(std::string pattern, bool anchored);

}  // namespace quorvex
