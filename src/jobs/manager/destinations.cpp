#include "jobs/manager/destinations.h"

#include <algorithm>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "jobs/files/file_steps.h"
#include "settings/user_set.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

enum Row { kPromptRow, kEmailRow, kDiscRow, kBrowseRow, kFirstFolderRow };

constexpr std::int64_t kRoomOfMail = 10000;

std::optional<Destination> MeasureFolder(const fs::path& folder) {
  RemoveAbandonedCopies(folder);
  std::error_code error;
  const fs::space_info space = fs::space(folder, error);
  if (error) {
    ShowExceptionMessage("", FailureAt(folder, "reached", error.value()));
    return std::nullopt;
  }
  return Destination{Destination::kFolder, folder,
                     static_cast<std::int64_t>(space.available / 1024) + 1};
}

}  // namespace

std::vector<std::string> ListOtherFolders(const CUserSet& user) {
  std::vector<std::string> names{"DESKTOP", "DOC"};
  for (const std::string& line : user.List(SettingsList::kPaths)) {
    const std::size_t end = line.find('=');
    // An empty name would stand for no folder at all.
    if (end != line.npos && end > 0) names.push_back(line.substr(0, end));
  }
  std::erase(names, "JOB");
  std::ranges::sort(names);
  names.erase(std::unique(names.begin(), names.end()), names.end());
  return names;
}

std::vector<std::string> ListTabFolders(const CUserSet& user) {
  std::vector<std::string> names = ListOtherFolders(user);
  names.insert(names.begin(), "JOB");
  return names;
}

std::vector<std::string> ListDestinations(const std::vector<std::string>& folders) {
  std::vector<std::string> rows;
  for (const int text :
       {str::kPromptForDestination, str::kTaskEmail, str::kBurnToDisc, str::kBrowseDestination}) {
    rows.push_back(LoadResString(text));
  }
  rows.insert(rows.end(), folders.begin(), folders.end());
  return rows;
}

std::optional<Destination> ChooseDestination(int row, const std::vector<std::string>& folders,
                                             CUserSet& user, const BrowseFolder& browse) {
  if (row <= kPromptRow) {
    std::vector<std::string> rows = ListDestinations(folders);
    rows.erase(rows.begin());
    row = Prompts::Get().PickFromList(str::kWhereTo, rows) + 1;
  }
  fs::path folder;
  switch (row) {
    case kPromptRow:
      return std::nullopt;
    case kEmailRow:
      return Destination{Destination::kEmail, {}, kRoomOfMail};
    case kDiscRow:
      return Destination{Destination::kDisc, {}, 0};
    case kBrowseRow:
      return browse(folder) ? MeasureFolder(folder) : std::nullopt;
    default:
      return MeasureFolder(user.ResolveFolder(folders.at(row - kFirstFolderRow)));
  }
}

}  // namespace quorvex
