#pragma once

#include <filesystem>

namespace quorvex {

/// To be called before a transcript is translated, or goes on live. Without notes of its own, it
/// gets those of the job from which it comes: a copy under another name all of them, a separated
/// volume what it has of them, and of other days.
void TakeNotesOfSource(const std::filesystem::path& transcript);

/// To be called before notes are translated again. Somebody may have put the texts of several days
/// together: then their notes take in what the text has from the other days, in the order in which
/// it stands there.
void TakeNotesOfOtherDays(const std::filesystem::path& transcript);

}  // namespace quorvex
