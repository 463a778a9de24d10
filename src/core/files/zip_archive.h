#pragma once

#include <cstdint>
#include <ctime>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/files/compression.h"
#include "core/files/watched_copy.h"
#include "core/result.h"

namespace quorvex {

struct ZipItem {
  std::string name;  ///< with "/" between folders; a folder's own name ends in "/"
  std::uint64_t size = 0;
  std::time_t modified = 0;
  std::size_t index = 0;  ///< number of the item in the archive
};

class ZipReader {
 public:
  ZipReader();
  ~ZipReader();
  Result Open(const std::filesystem::path& path);
  const std::vector<ZipItem>& items() const { return items_; }
  /// The file below `folder` that an item stands for; empty when its name leads out of the folder.
  static std::filesystem::path GetTarget(const ZipItem& item, const std::filesystem::path& folder);
  /// Hands an item's content to `take` in pieces until that returns false. True when it has taken
  /// all of it.
  bool Read(const ZipItem& item, const std::function<bool(std::string_view piece)>& take);
  /// Whether a file has just the item's content.
  bool IsSame(const ZipItem& item, const std::filesystem::path& file);
  /// Writes an item below `folder`, over a file of that name in any letter case. Names that would
  /// leave the folder ("../x", "/x", "C:x") are refused.
  Result UnzipItemToFile(const ZipItem& item, const std::filesystem::path& folder,
                         const ByteWatch& watch = {});

 private:
  struct Handle;
  std::unique_ptr<Handle> handle_;
  std::vector<ZipItem> items_;
};

/// Collects files into an archive, which Close writes whole or not at all. When a file can't be
/// opened, AddFile reports it and the archive stays good without that file.
class ZipWriter {
 public:
  explicit ZipWriter(std::filesystem::path path);
  ~ZipWriter();
  Result AddFile(const std::filesystem::path& file, std::string_view name,
                 const ByteWatch& watch = {});
  Result AddContent(std::string_view content, std::string_view name);
  Result Close();

 private:
  struct Handle;
  std::unique_ptr<Handle> handle_;
};

}  // namespace quorvex
