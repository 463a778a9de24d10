#pragma once

#include <filesystem>

namespace quorvex {

/// To be called before a transcript is translated, or goes on live. Without notes of its own, it
/// gets those of the job from which it comes: a copy under another name all of them, a separated
/// volume what it has of them.
void TakeNotesOfSource(const std::filesystem::path& transcript);

}  // namespace quorvex
