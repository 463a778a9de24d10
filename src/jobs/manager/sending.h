#pragma once

#include <filesystem>
#include <functional>
#include <vector>

#include "jobs/files/file_use.h"
#include "jobs/manager/destinations.h"

namespace quorvex {

/// False when no letter was opened; the user has been told.
using MailFiles = std::function<bool(const std::vector<std::filesystem::path>& files)>;

/// Sends files of one folder to a destination; into their own folder they are copied under new
/// names. Mail and discs only ever get copies. Where room is short, audio and video stay behind and
/// the user is told which.
void CopyMoveFiles(std::vector<std::filesystem::path> files, bool move, Destination destination,
                   FileReleaser& release, const MailFiles& mail);

}  // namespace quorvex
