#pragma once

#include <filesystem>

namespace quorvex {

/// Saves a transcript before its file is copied. It need not be open: after a crash, some changes
/// may be only in its log and the last words only in the notes, and neither is copied with the
/// file.
void SaveTranscriptForCopy(const std::filesystem::path& transcript);

}  // namespace quorvex
