#include "jobs/backup/missing_files.h"

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "string_ids/backup.h"

namespace quorvex {

void MissingFiles::Add(const std::filesystem::path& file, int reason) {
  const std::string name = PathText(file.filename());
  lines_.push_back(reason == 0 ? name : name + " (" + LoadResString(reason) + ")");
}

void MissingFiles::Add(const MissingFiles& more, const std::filesystem::path& folder) {
  const std::string before = folder.empty() ? "" : PathText(folder) + '/';
  for (const std::string& line : more.lines_) lines_.push_back(before + line);
}

void MissingFiles::Tell(int message, int complete) const {
  constexpr std::size_t kMostNamed = 20;
  if (empty()) {
    ShowAlert(complete);
    return;
  }
  std::vector<std::string> named = lines_;
  if (named.size() > kMostNamed) {
    named.resize(kMostNamed);
    named.push_back(LoadResString(str::kMoreFilesMissing));
    ReplaceAll(named.back(), "%s", IntToString(std::ssize(lines_) - std::ssize(named) + 1));
  }
  ShowAlert(message, Buttons::kOk, JoinStrings(named, '\n'));
}

}  // namespace quorvex
