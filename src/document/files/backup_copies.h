#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

// Every full save with a backup leaves a copy in the user's folder BACKUP, ten at most: SMITH.bk0
// is the newest of SMITH.qvx. A second transcript SMITH from another folder gets SMITH.bkb0.

/// The name of a transcript's copies without their digit. `created` is its time of creation, by
/// which transcripts are told apart.
std::string FindBackupName(const std::filesystem::path& folder,
                           const std::filesystem::path& transcript, std::u16string_view created);

/// Copies that may be of this transcript, the latest first. Where `created` is known, only those
/// that are.
std::vector<std::filesystem::path> FindBackups(const std::filesystem::path& folder,
                                               const std::filesystem::path& transcript,
                                               std::u16string_view created);

}  // namespace quorvex
