#pragma once

#include <filesystem>

namespace quorvex {

/// A job for a printer is gathered in a temporary file, which stays, with the pages so far, when
/// the program is ended by force. Removes such files of this user's from a folder.
void RemoveAbandonedSpoolFiles(const std::filesystem::path& folder);

}  // namespace quorvex
