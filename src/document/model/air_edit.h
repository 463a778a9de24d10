#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "document/model/coded_text.h"

namespace quorvex {

/// Whether text was written while the outputs were on, so that live readers have it.
enum class AirMark : std::uint8_t {
  kUnknown,  ///< of a transcript that nobody reads along with
  kOffAir,
  kOnAir,
  kOnAirBefore,  ///< in an earlier session: live readers get changes as corrections only
};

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
  AirMark mark = AirMark::kUnknown;  ///< when output is switched, another edit begins
  AirMark mark_for_more = mark;      ///< for words that replace none
  bool moves_words = false;
  int hidden_words = 0;  ///< that replace none and are only hidden since they stand among others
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

/// Of the marks of some text, the one that gives the least away.
AirMark LeastOf(const MarkedLetters& text, AirMark least = AirMark::kOnAir);

/// Judges what an edit has just put between two places, word for word like the old text. Returns
/// the letters that it is about, with the marks that they are to have.
MarkedLetters JudgeNewWords(AirEdit& edit, const CodedText& text, const std::vector<AirMark>& marks,
                            int from, int to);

}  // namespace quorvex
