#include "core/files/home_folder.h"

#include <sys/stat.h>

#include "core/files/paths.h"

namespace quorvex {

namespace fs = std::filesystem;

HomeFolder::Identity HomeFolder::Identify(const fs::path& folder) {
  struct stat status {};
  return stat(folder.c_str(), &status) == 0 ? Identity(status.st_dev, status.st_ino) : Identity();
}

void HomeFolder::Settle(const fs::path& file) {
  const std::lock_guard held(mutex_);
  file_ = file.empty() ? file : WholePath(file);
  known_ = Identify(file_.parent_path());
}

Result HomeFolder::Check(const fs::path& written) {
  const std::lock_guard held(mutex_);
  const fs::path folder = file_.parent_path();
  if (file_.empty() || WholePath(written).parent_path() != folder) return Result::Ok();
  const Identity present = Identify(folder);
  if (present == Identity() || present == known_) return Result::Ok();
  if (known_ != Identity() && !PathExists(file_)) {
    return Result::Failure(PathText(written) +
                           " could not be saved: its disk is away, or its folder was renamed.");
  }
  known_ = present;
  return Result::Ok();
}

}  // namespace quorvex
