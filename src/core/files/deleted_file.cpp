#include "core/files/deleted_file.h"

#include <cerrno>
#include <cstdint>
#include <cstdio>
#include <string>
#include <system_error>
#include <utility>

#include <sys/stat.h>
#include <unistd.h>

#include "core/files/paths.h"

namespace quorvex {

namespace fs = std::filesystem;

DeletedFile BringBackDeleted(int descriptor, HomeFolder& home, const fs::path& path,
                             fs::path& put_aside) {
  struct stat deleted {};
  const fs::path here = "/proc/self/fd/" + std::to_string(descriptor);
  std::error_code error, ignored;
  if (fstat(descriptor, &deleted) != 0 || fs::equivalent(here, path, error)) {
    return DeletedFile::kIsThere;
  }
  // A file that was moved into the trash is as good as deleted. One whose folder was renamed, or
  // whose disk is away, isn't.
  struct stat folder {};
  const bool is_moved = S_ISREG(deleted.st_mode) &&
                        stat(path.parent_path().c_str(), &folder) == 0 &&
                        folder.st_dev == deleted.st_dev && home.Check(path);
  if (deleted.st_nlink > 0 && !is_moved) return DeletedFile::kIsThere;
  fs::create_directories(path.parent_path(), error);
  const bool has_room =
      fs::space(path.parent_path(), error).available > static_cast<std::uintmax_t>(deleted.st_size);
  errno = error ? error.value() : ENOSPC;
  if (error || !has_room) return DeletedFile::kCantBeMade;
  const auto size = fs::file_size(path, error);
  if (!error && size > 0 && !PutAside(path, put_aside)) return DeletedFile::kCantBeMade;
  fs::copy_file(here, path, fs::copy_options::overwrite_existing, error);
  if (!error) {
    home.Settle(path);
    return DeletedFile::kWasDeleted;
  }
  unlink(path.c_str());
  if (!put_aside.empty()) fs::rename(std::exchange(put_aside, {}), path, ignored);
  errno = error.value();
  return DeletedFile::kCantBeMade;
}

bool PutAside(const fs::path& path, fs::path& new_name) {
  const fs::path free = FindNameBeside(path, "other version");
  if (rename(path.c_str(), free.c_str()) != 0) return false;
  new_name = free;
  return true;
}

}  // namespace quorvex
