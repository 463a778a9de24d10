#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "core/files/watched_copy.h"

namespace quorvex {

/// Why a disc was not burned: a message and what stands for its "%s".
struct IMAPIException {
  int id;
  std::string text;
};

struct DiscRecorder {
  std::string name;
  std::string device;  ///< "/dev/sr0", or "stdio:" and the path of an image file
};

struct DiscMediaInfo {
  bool rewritable = false;
  bool blank = false;
  bool writable = false;  ///< as it is, or once it is erased
  std::uint64_t free_bytes = 0;
};

/// Data discs, by the program xorriso. Calls take their time, show nothing and may run on any
/// thread.
namespace DiscBurner {

std::vector<DiscRecorder> ListRecorders();
/// Nothing without a disc.
std::optional<DiscMediaInfo> QueryMedia(const DiscRecorder& recorder);
bool EraseDisc(const DiscRecorder& recorder);
/// Adds the files to what the disc holds, and ejects it. Throws IMAPIException.
void BurnFiles(const DiscRecorder& recorder, const std::vector<std::filesystem::path>& files,
               const ByteWatch& watch = {});

// What xorriso says for "-devices" and for "-toc".
std::vector<DiscRecorder> ReadRecorders(const std::vector<std::string>& lines);
std::optional<DiscMediaInfo> ReadMedia(const std::vector<std::string>& lines);

}  // namespace DiscBurner
}  // namespace quorvex
