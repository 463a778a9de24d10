#pragma once

#include <filesystem>

#include "editor/edit_session.h"

namespace quorvex {

/// Writes the block to a transcript file. If the file exists, the user chooses whether to replace
/// it or to append to it; without `ask` the block is appended. False when nothing was written; then
/// the user has been told, and the file is as it was.
bool WriteBlock(EditSession& edit, const std::filesystem::path& file, bool ask);
/// Writes the block to a file and then deletes it from the transcript.
bool SeparateBlock(EditSession& edit, const std::filesystem::path& file);
/// Inserts a whole transcript file at the cursor.
void ReadBlock(EditSession& edit, const std::filesystem::path& file);

}  // namespace quorvex
