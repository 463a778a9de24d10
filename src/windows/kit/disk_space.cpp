#include "windows/kit/disk_space.h"

namespace quorvex {

std::int64_t GetFreeDiskBytes(const std::filesystem::path& folder) {
  std::error_code error;
  const std::filesystem::space_info space = std::filesystem::space(folder, error);
  return error ? -1 : static_cast<std::int64_t>(space.available);
}

}  // namespace quorvex
