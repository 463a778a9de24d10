#include "jobs/backup/restored_users.h"

#include <algorithm>
#include <iterator>

#include "core/files/file_prompts.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "document/files/job_files.h"
#include "jobs/backup/backup_places.h"
#include "jobs/backup/restore_targets.h"
#include "settings/files/user_commands.h"
#include "string_ids/backup.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

std::vector<std::string> ListLostFolders(CUserSet& user) {
  std::vector<std::string> names;
  for (const std::string& line : user.List(SettingsList::kPaths)) {
    const std::string name = line.substr(0, line.find('='));
    if (!IsFolder(user.ResolveFolder(name))) names.push_back(name);
  }
  return names;
}

void ReplaceFolder(CUserSet& user, const std::string& name, const fs::path& job_folder) {
  // What the backup has of these went to the jobs.
  constexpr std::string_view kOfBackups[] = {"JOB", "DIX", "DIXMAIN", "SPELL"};
  const bool has_come_back = std::ranges::count(kOfBackups, name) != 0 ||
                             std::ranges::count(kFoldersApart, name, &FolderApart::name) != 0;
  if (has_come_back) {
    user.SetNamedFolder(name, job_folder);
  } else {
    std::erase_if(user.List(SettingsList::kPaths),
                  [&](const std::string& line) { return line.starts_with(name + '='); });
  }
}

/// Offers other folders for those that this computer lacks. The old ones may come back with their
/// drive, so nothing is decided for the user.
void OfferOtherFolders(CUserSet& user, const fs::path& job_folder) {
  const std::vector<std::string> lost = ListLostFolders(user);
  if (lost.empty()) return;
  const auto before = user.List(SettingsList::kPaths);
  std::vector<std::string> lines;
  const std::string whose = PathText(user.user_file().stem()) + ":\n";
  for (const std::string& name : lost) lines.push_back(PathText(user.ResolveFolder(name)));
  for (const std::string& name : lost) ReplaceFolder(user, name, job_folder);
  for (std::size_t i = 0; i < lost.size(); ++i) {
    lines[i] = lost[i] + ": " + lines[i] + " > " + PathText(user.ResolveFolder(lost[i]));
  }
  if (ShowAlert(str::kFoldersAreLost, Buttons::kYesNo, whose + JoinStrings(lines, '\n')) !=
      Answer::kYes) {
    user.List(SettingsList::kPaths) = before;
    return;
  }
  user.ConfigureSpeller();
  ShowExceptionMessage("", user.Save());
}

bool OfferToLoad(CUserSet& user, const fs::path& file) {
  return ShowAlert(str::kLoadRestoredUser, Buttons::kYesNo, PathText(file.stem())) ==
             Answer::kYes &&
         LoadOtherUser(user, file);
}

}  // namespace

void TakeUpRestoredUsers(const std::vector<fs::path>& restored, const fs::path& job_folder,
                         FileReleaser& releaser) {
  CUserSet& user = GetUserSet();
  std::vector<fs::path> users;
  std::ranges::copy_if(restored, std::back_inserter(users), IsUserSettingsFile);
  if (users.empty()) return;
  // Each finds his dictionary before he is loaded, also who only comes to this computer later.
  for (const fs::path& file : users) {
    const auto other = IsPresentUsersFile(file) ? nullptr : ReadUser(file);
    if (other) OfferOtherFolders(*other, job_folder);
  }
  if (std::ranges::any_of(users, IsPresentUsersFile)) {
    if (user.OpenUser(0)) OfferOtherFolders(user, job_folder);
  } else if (releaser.ReleaseOpenFile(user.user_file(), FileUse::kReplace)) {
    std::ranges::any_of(users, [&user](const fs::path& file) { return OfferToLoad(user, file); });
  }
}

}  // namespace quorvex
