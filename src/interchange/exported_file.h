#pragma once

#include <filesystem>
#include <string_view>

namespace quorvex {

/// Replaces the file whole, unless it is that of an open document. False when it stays as it was,
/// which the user has been told.
bool WriteExportedFile(const std::filesystem::path& file, std::string_view content);

}  // namespace quorvex
