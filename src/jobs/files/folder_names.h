#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace quorvex {

/// Finds files whatever their letter case, as StoredPath does, but reads each folder only once: a
/// command may ask for thousands of names that aren't there.
class FolderNames {
 public:
  /// The path as the file is really written; the path itself when there is no such file.
  std::filesystem::path Find(const std::filesystem::path& file);

 private:
  using Names = std::map<std::u16string, std::filesystem::path>;
  const Names& NamesIn(const std::filesystem::path& folder);

  std::map<std::filesystem::path, Names> folders_;
};

}  // namespace quorvex
