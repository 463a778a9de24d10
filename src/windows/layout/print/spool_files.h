#pragma once

#include <filesystem>

namespace quorvex {

/// A print job is collected in a temporary file. If the program is killed, the file stays there
/// with the pages that were drawn. This removes such files of the present user from a folder.
void RemoveAbandonedSpoolFiles(const std::filesystem::path& folder);

}  // namespace quorvex
