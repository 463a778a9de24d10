#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

#include "core/result.h"

namespace quorvex {

/// Values that belong to this installation and not to a user: who was last at work, folders,
/// windows. Each value is written to the file at once.
class Profile {
 public:
  /// The section of what holds for all users of the installation, such as its folders.
  static constexpr std::string_view kUserInfo = "User Info";

  Profile() = default;  ///< lives only in memory
  explicit Profile(std::filesystem::path file);

  std::string ReadText(std::string_view section, std::string_view key,
                       std::string_view missing = {}) const;
  int ReadInt(std::string_view section, std::string_view key, int missing = 0) const;
  Result WriteText(std::string_view section, std::string_view key, std::string_view value);
  Result WriteInt(std::string_view section, std::string_view key, int value);

  /// The file's folder, in which other things of the installation may be kept.
  std::filesystem::path Folder() const { return file_.parent_path(); }

 private:
  using Section = std::map<std::string, std::string, std::less<>>;

  std::filesystem::path file_;
  std::map<std::string, Section, std::less<>> sections_;
};

}  // namespace quorvex
