#pragma once

#include <filesystem>

#include "editor/edit_session.h"

namespace quorvex {

/// Writes what is marked to a transcript file. Where there is one, the user chooses whether to
/// replace it or to add to it; without `ask` it is added to. False when nothing was written, which
/// the user knows then, and the file is as it was.
bool WriteBlock(EditSession& edit, const std::filesystem::path& file, bool ask);
/// The same, and the block is deleted once it stands in the file.
bool SeparateBlock(EditSession& edit, const std::filesystem::path& file);
/// Inserts a whole transcript file at the cursor.
void ReadBlock(EditSession& edit, const std::filesystem::path& file);

}  // namespace quorvex
