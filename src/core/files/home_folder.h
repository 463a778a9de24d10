#pragma once

#include <filesystem>
#include <mutex>
#include <utility>

#include <sys/types.h>

#include "core/result.h"

namespace quorvex {

/// The folder that an open file lies in. When its disk is unplugged or the folder renamed, another
/// one often stands at the same path: the empty mount point, or a folder that was made anew. What
/// is saved there is missing from the file once the right folder is back.
///
/// May be used from several threads.
class HomeFolder {
 public:
  explicit HomeFolder(const std::filesystem::path& file = {}) { Settle(file); }

  /// Says that the file lies here from now on.
  void Settle(const std::filesystem::path& file);
  /// A failure when `written`, which is the file or one that belongs to it, would get into another
  /// folder than that of the file. One that has the file is the right one, wherever it comes from.
  Result Check(const std::filesystem::path& written);

 private:
  using Identity = std::pair<dev_t, ino_t>;
  static Identity Identify(const std::filesystem::path& folder);

  std::mutex mutex_;
  std::filesystem::path file_;
  Identity known_;  ///< zeros while there is no folder
};

}  // namespace quorvex
