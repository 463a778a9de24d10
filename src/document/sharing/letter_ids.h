#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// Tells a letter of a shared transcript from all others. It has the same id in every copy and
/// wherever it is moved, so a change finds its place by it. 0: not known.
using LetterId = std::uint64_t;
using LetterIds = std::vector<LetterId>;

/// Above a letter's number stands who has written it, or in which paragraph it was found.
inline constexpr int kWriterShift = 32;
/// Tells the ids of written letters from those that are known by their paragraph and place.
inline constexpr LetterId kWritten = LetterId{1} << 63;

/// Any number of letters. Those that were written one after the other take no more room than one.
class LetterSet {
 public:
  void Add(LetterId id);
  bool Holds(LetterId id) const;

 private:
  std::map<LetterId, LetterId> runs_;  ///< the first of each run, and the id behind its last
};

/// How many letters there are between the codes of a text.
int CountLetters(std::u16string_view text);

/// Whether one person has written both letters in the session.
bool HaveOneWriter(LetterId one, LetterId other);

/// Ids as messages have them: "12.0.40/" are the letters 0 to 39 of writer 12.
std::u16string WriteLetterIds(const LetterIds& ids);
/// Empty unless the list names so many letters.
LetterIds ReadLetterIds(std::u16string_view list, std::size_t count);
/// The same without a letter for each: where a run begins, and the id behind its last.
std::map<LetterId, LetterId> ReadLetterRuns(std::u16string_view list);

}  // namespace quorvex
