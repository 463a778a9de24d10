#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

// How wishes become regular expressions.

/// A named search of the user's lists. Its pattern may hold one of the places below.
struct SearchShortcut {
  static constexpr std::string_view kTyped = "{}";
  static constexpr std::string_view kBuilt = "{c}";
  static constexpr std::string_view kNumberWords = "{w}";

  std::string name;
  std::string pattern;

  bool Has(std::string_view place) const { return pattern.find(place) != pattern.npos; }
  /// With the typed text, taken literally, in its place; an empty pattern is that place.
  std::string PatternFor(std::string_view typed, std::span<const std::string> number_words) const;
};

/// From lines "name=pattern"; others are left out.
std::vector<SearchShortcut> ReadShortcuts(const std::vector<std::string>& lines);

std::string EscapeRegex(std::string_view text);

/// A step of the search builder. Both enums count the rows of its choices.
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
  /// What a kind puts into the field; nothing where the field stays as it is.
  static std::optional<std::string_view> TextOf(Kind kind);
  /// Nothing for a range without a hyphen.
  std::optional<std::string> ToPattern() const;
};

std::string AnchorStart(std::string pattern, bool anchored);
std::string AnchorEnd(std::string pattern, bool anchored);

}  // namespace quorvex
