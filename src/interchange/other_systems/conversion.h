#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "core/result.h"

namespace quorvex {

/// How a conversion has ended. Unless it is done, source and target are as they were.
struct [[nodiscard]] ConversionResult {
  Result written = Result::Ok();  ///< a failure names its file
  bool cancelled = false;

  bool IsDone() const { return written && !cancelled; }
  /// For a system that has no converter for such files.
  static ConversionResult UndefinedSystem(const std::filesystem::path& source);
  static ConversionResult OwnTarget(const std::filesystem::path& source);
};

/// Reads a whole file. Only ordinary files are read, since a pipe or a device may never end.
Result ReadSourceFile(const std::filesystem::path& file, std::string& content);
/// Reads a file that goes with another one, whatever the case of its name. Nothing when it is
/// missing.
std::optional<std::string> ReadCompanionFile(std::string_view path_text);

/// Replaces the target by what `convert` makes of the source, which is nothing when the user
/// cancels.
ConversionResult ConvertFile(
    const std::filesystem::path& source, const std::filesystem::path& target,
    const std::function<std::optional<std::string>(std::string_view content)>& convert);

}  // namespace quorvex
