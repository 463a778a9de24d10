#include "writers/links/device_use.h"

#include <filesystem>

#include <sys/stat.h>

namespace quorvex {
namespace {

bool IsOpenHere(const std::string& device) {
  struct stat wanted;
  if (stat(device.c_str(), &wanted) != 0) return false;
  std::error_code error;
  for (std::filesystem::directory_iterator each("/proc/self/fd", error), end; each != end;
       each.increment(error)) {
    struct stat open;
    if (stat(each->path().c_str(), &open) == 0 && S_ISCHR(open.st_mode) &&
        open.st_rdev == wanted.st_rdev) {
      return true;
    }
  }
  return false;
}

}  // namespace

std::string DescribeUseOf(const std::string& device) {
  return IsOpenHere(device) ? "is used by Quorvex's own realtime" : "is used by another program";
}

}  // namespace quorvex
