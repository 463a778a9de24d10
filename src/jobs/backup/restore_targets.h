#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

class CUserSet;

/// The name of the folder among the jobs into which an archive belongs, since two cases often give
/// their jobs one name. Empty when it is of no case.
std::filesystem::path FindCaseOfArchive(const std::filesystem::path& archive,
                                        const std::filesystem::path& jobs);

bool IsUserSettingsFile(const std::filesystem::path& file);
/// A user as he would be on this installation, with nothing of him in force. None when the file
/// can't be read.
std::unique_ptr<CUserSet> ReadUser(const std::filesystem::path& file);
/// Whether a user could be loaded from it.
bool HoldsUserSettings(const std::filesystem::path& file);
std::filesystem::path FindSettingsTarget(const std::filesystem::path& source);

/// Where the files of a backup belong. Settings go among the users, and the rest among the jobs; a
/// main dictionary and its word lists go where their user will look for them. When that user's
/// settings are restored too, these say where that is.
class RestoreTargets {
 public:
  explicit RestoreTargets(const std::vector<std::filesystem::path>& sources);

  std::filesystem::path Find(const std::filesystem::path& source) const;
  /// The folder for jobs. Files whose own folder isn't there go into it, too.
  const std::filesystem::path& job_folder() const { return folders_.at("JOB"); }

 private:
  void NoteFilesOf(CUserSet& user);
  void NoteFoldersOf(CUserSet& user);

  std::map<std::string_view, std::filesystem::path> folders_;  ///< of work files, by their names
  /// Main dictionaries and word lists, by their names in capitals. Empty where the folder isn't
  /// there.
  std::map<std::string, std::filesystem::path> own_files_;
};

}  // namespace quorvex
