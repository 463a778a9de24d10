#pragma once

#include <filesystem>

namespace quorvex {

/// Brings a transcript's file up to date for whoever copies it. It need not be open: a crash may
/// have left changes in its log, which nobody copies, and its last words in the notes alone.
void SaveTranscriptForCopy(const std::filesystem::path& transcript);

}  // namespace quorvex
