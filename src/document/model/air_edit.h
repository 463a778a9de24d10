#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "document/model/coded_text.h"

namespace quorvex {

/// Whether text was written while the outputs were on, so that live readers have it.
struct AirMark {
  static const AirMark kUnknown;  ///< of a transcript that nobody reads along with
  static const AirMark kOffAir;
  static const AirMark kOnAir;
  static const AirMark kOnAirBefore;  ///< in an earlier session: live readers get changes as
                                      ///< corrections only
  std::uint8_t value = 0;
  /// How often single outputs had been switched by then. Marks that differ in nothing else are
  /// equal.
  std::uint16_t switchings = 0;

  constexpr AirMark After(std::uint16_t count) const { return {value, count}; }
  constexpr bool IsSameAs(AirMark other) const {
    return *this == other && switchings == other.switchings;
  }
  friend constexpr bool operator==(AirMark a, AirMark b) { return a.value == b.value; }
  friend constexpr auto operator<=>(AirMark a, AirMark b) { return a.value <=> b.value; }
};
inline constexpr AirMark AirMark::kUnknown{0};
inline constexpr AirMark AirMark::kOffAir{1};
inline constexpr AirMark AirMark::kOnAir{2};
inline constexpr AirMark AirMark::kOnAirBefore{3};

/// A character of a text, with its mark.
struct MarkedLetter {
  int index;
  char16_t character;
  AirMark mark;
};
using MarkedLetters = std::vector<MarkedLetter>;

/// What somebody is changing: a stretch of the text, and what stood there before.
struct AirEdit {
  int start = -1;
  int end = -1;
  MarkedLetters old = {};
  AirMark mark = AirMark::kUnknown;  ///< for what is written now
  AirMark mark_for_more = mark;      ///< for words that replace none
  bool moves_words = false;
  int hidden_words = 0;  ///< that replace none and are only hidden since they stand among others
  /// The words whose places were still free when output was switched and another edit began.
  std::vector<MarkedLetters> free = {};
};

/// The mark at an index. What stands behind the last one is unknown.
inline AirMark GetMarkAt(const std::vector<AirMark>& marks, int index) {
  const bool is_known = index >= 0 && index < static_cast<int>(marks.size());
  return is_known ? marks[static_cast<std::size_t>(index)] : AirMark::kUnknown;
}

MarkedLetters ReadLetters(const CodedText& text, const std::vector<AirMark>& marks, int from,
                          int to);

/// Whether both characters stand in the same word. Two dashes separate words.
bool AreOfOneWord(char16_t character, char16_t next);
/// Whether a mark belongs to the text before it.
bool EndsText(char16_t character);

/// Of the marks of some text, the one that gives the least away. All of it was written when its
/// first letter was.
AirMark LeastOf(const MarkedLetters& text, AirMark least = AirMark::kOnAir);

/// Judges what an edit has just put between two places, word for word like the old text. Returns
/// the letters that it is about, with the marks that they are to have.
MarkedLetters JudgeNewWords(AirEdit& edit, const CodedText& text, const std::vector<AirMark>& marks,
                            int from, int to);

/// The deleted words that none of those replaces which an edit has put there.
std::vector<MarkedLetters> FindFreePlaces(AirEdit edit, const CodedText& text,
                                          const std::vector<AirMark>& marks);

}  // namespace quorvex
