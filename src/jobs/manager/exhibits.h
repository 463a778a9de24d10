#pragma once

#include <filesystem>
#include <vector>

#include "jobs/files/file_engine.h"

namespace quorvex {

// Attached exhibits and the pictures on pages are files of their own, which the text only names.

/// Those that a transcript names, as far as they are there.
std::vector<std::filesystem::path> ListExhibits(const std::filesystem::path& transcript);

/// To be called when files were renamed together. Has the transcripts among them name their
/// exhibits as those are called now: the next delivery would lack them.
void FollowRenamedExhibits(const std::vector<FileTransfer>& renamed);

}  // namespace quorvex
