#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "string_ids/core.h"

namespace quorvex {

/// The files that a backup or a restore was asked for and has not copied.
class MissingFiles {
 public:
  /// `reason` is a string id; 0 where the user has been told why, or has stopped the work himself.
  void Add(const std::filesystem::path& file, int reason = 0);
  /// Adds those of a part of the work, which lie in a folder of this name.
  void Add(const MissingFiles& more, const std::filesystem::path& folder = {});
  bool empty() const { return lines_.empty(); }
  /// Names them in this message; without any, says that the work is complete.
  void Tell(int message, int complete = str::kFileOperationComplete) const;

 private:
  std::vector<std::string> lines_;
};

}  // namespace quorvex
