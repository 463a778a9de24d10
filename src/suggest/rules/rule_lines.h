#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

// The lines of the translator's rule lists, taken apart for editing. `Read` takes a line apart, and
// `Line` puts it together again.

/// "text=replacement", with "!" at its end when the line is locked.
struct TextSubstitution {
  std::string text;
  std::string replacement;
  bool is_locked = false;

  static TextSubstitution Read(std::string_view line);
  std::string Line() const;
};

/// "-y+s=^ies": how the end of a word changes before a suffix.
struct SuffixSpelling {
  enum class Match { kEndsWith, kIsEqual };

  Match match = Match::kEndsWith;
  std::string root;
  std::string suffix_start;
  int deleted_letters = 0;
  std::string added;  ///< letters added to the word; "%" stands for the suffix as written

  static SuffixSpelling Read(std::string_view line);
  std::string Line() const;
};

enum class AffixSide { kPrefix, kSuffix };

/// An affix with its side marked: "re^" is a prefix, "^ing" a suffix.
struct SidedAffix {
  AffixSide side = AffixSide::kPrefix;
  std::string text;

  static SidedAffix Read(std::string_view marked);
  std::string Marked() const;
};

/// One way to spell an affix where it meets the word: "^[aeiou]&e" for a suffix. For a prefix the
/// same parts stand in reverse order.
struct SpellingVariation {
  enum class Condition { kNone, kAnyOf, kEqualTo };

  int deleted_letters = 0;
  Condition condition = Condition::kNone;
  std::string condition_text;
  bool doubles_letter = false;
  std::string inserted;

  static SpellingVariation Read(std::string_view text, AffixSide side);
  std::string Text(AffixSide side) const;
};

/// "^ing=^,&": an affix and its spelling variations.
struct AffixDefinition {
  SidedAffix affix;
  std::vector<std::string> variations;

  static AffixDefinition Read(std::string_view line);
  std::string Line() const;
};

/// "^ed=-D,-Z": an affix that is written by adding keys to the word's own stroke.
struct IntegralAffix {
  enum class Test { kNonePresent, kOnePresent };

  SidedAffix affix;
  std::string added_keys;
  Test test = Test::kNonePresent;
  std::string tested_keys;

  static IntegralAffix Read(std::string_view line);
  std::string Line() const;
};

/// "K=k|c,ch": how a chord is spelled.
struct PhoneticSpelling {
  std::string steno;
  std::string basic;
  bool is_for_keyboard = false;  ///< typing the one letter of `basic` writes the chord
  std::string variations;

  static PhoneticSpelling Read(std::string_view line);
  std::string Line() const;
};

}  // namespace quorvex
