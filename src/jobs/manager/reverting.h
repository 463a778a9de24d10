#pragma once

#include <filesystem>

#include "jobs/files/file_use.h"

namespace quorvex {

/// Puts a backup copy in a transcript's place. What the transcript held joins its backups first:
/// closing makes none, and the chosen copy may turn out to be the wrong one. False when nothing
/// came of it, which the user has been told.
bool RevertTranscript(const std::filesystem::path& transcript, const std::filesystem::path& backup,
                      FileReleaser& release);

}  // namespace quorvex
