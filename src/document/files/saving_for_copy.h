#pragma once

#include <filesystem>

namespace quorvex {

/// Saves a transcript before its file is copied. It need not be open: after a crash, some changes
/// may be only in its log and the last words only in the notes, and neither is copied with the
/// file.
void SaveTranscriptForCopy(const std::filesystem::path& transcript);

/// Saves a transcript, if it is open, before a text or a PDF is made of it: later, one that is
/// older than the transcript's file lacks some of its changes. Live text changes all the time, and
/// doesn't wait for the disk.
void SaveBeforeExport(const std::filesystem::path& transcript);

}  // namespace quorvex
