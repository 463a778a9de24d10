#pragma once

#include <sys/types.h>

namespace quorvex {

/// Reserves disk space behind a file's content, which ends at `end`, so that more can be written
/// after the disk has filled up. Not every disk can do this. Whoever closes the file gives the rest
/// back by cutting it there.
void ReserveRoom(int descriptor, off_t end);

}  // namespace quorvex
