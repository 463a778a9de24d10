#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// Tells a letter of a shared transcript from all others. It has the same id in every copy and
/// wherever it is moved, so a change finds its place by it. 0: not known.
using LetterId = std::uint64_t;
using LetterIds = std::vector<LetterId>;

/// How many letters there are between the codes of a text.
int CountLetters(std::u16string_view text);

/// Whether one person has written both letters in the session.
bool HaveOneWriter(LetterId one, LetterId other);

/// Ids as messages have them: "12.0.40/" are the letters 0 to 39 of writer 12.
std::u16string WriteLetterIds(const LetterIds& ids);
/// Empty unless the list names so many letters.
LetterIds ReadLetterIds(std::u16string_view list, std::size_t count);

}  // namespace quorvex
