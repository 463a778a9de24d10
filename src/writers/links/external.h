#pragma once

#include <filesystem>
#include <functional>
#include <string_view>

namespace quorvex {

/// Converts a file of another system or writer. Four formats have converters in the program; all
/// others are left to a transfer program in the program folder, if the user has put one there.
class CExternal {
 public:
  static constexpr std::string_view kProgramName = "quorvex-transfer";

  /// The program's own converters. `system` is the string that names the format.
  using Converter = std::function<bool(const std::filesystem::path& source,
                                       const std::filesystem::path& target, int system)>;

  enum class Outcome {
    kNotStarted,
    kDone,
    kFailed,     ///< as the converter or the program's exit code says
    kCancelled,  ///< the user waits no longer; the program goes on
  };

  CExternal(std::filesystem::path program_folder, Converter convert)
      : program_(std::move(program_folder) / kProgramName), convert_(std::move(convert)) {}

  /// The transfer program gets the two paths and the four letters of the format as its arguments.
  /// What went wrong is for the caller to tell.
  Outcome Run(const std::filesystem::path& source, const std::filesystem::path& target,
              std::string_view format) const;

 private:
  std::filesystem::path program_;
  Converter convert_;
};

}  // namespace quorvex
