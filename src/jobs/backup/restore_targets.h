#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

class CUserSet;

bool IsUserSettingsFile(const std::filesystem::path& file);
/// Whether a user could be loaded from it.
bool HoldsUserSettings(const std::filesystem::path& file);
std::filesystem::path FindSettingsTarget(const std::filesystem::path& source);

/// Where the files of a backup belong. Settings go among the users, and the rest among the jobs; a
/// main dictionary and its word lists go where their user will look for them. Of a user whose
/// settings are restored too, those settings say so.
class RestoreTargets {
 public:
  explicit RestoreTargets(const std::vector<std::filesystem::path>& sources);

  std::filesystem::path Find(const std::filesystem::path& source) const;

 private:
  void NoteFilesOf(CUserSet& user);
  void NoteFoldersOf(CUserSet& user);

  std::map<std::string_view, std::filesystem::path> folders_;  ///< of work files, by their names
  std::map<std::string, std::filesystem::path> own_files_;     ///< by their names in capitals
};

}  // namespace quorvex
