#pragma once

#include <filesystem>
#include <string_view>

namespace quorvex {

/// Replaces the whole file, unless it belongs to an open document. False when the file stays as it
/// was; the user has been told why.
bool WriteExportedFile(const std::filesystem::path& file, std::string_view content);

}  // namespace quorvex
