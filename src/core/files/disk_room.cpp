#include "core/files/disk_room.h"

#include <fcntl.h>
#include <sys/stat.h>

namespace quorvex {

void ReserveRoom(int descriptor, off_t end) {
  constexpr off_t kRoom = 1024 * 1024;
  constexpr off_t kBlock = 512;  // the unit in which `st_blocks` counts
  struct stat status {};
  if (fstat(descriptor, &status) != 0 || status.st_blocks * kBlock - end > kRoom / 2) return;
  static_cast<void>(fallocate(descriptor, FALLOC_FL_KEEP_SIZE, end, kRoom));
}

}  // namespace quorvex
