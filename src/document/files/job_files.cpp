#include "document/files/job_files.h"

#include <string>
#include <system_error>
#include <utility>

#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "settings/user_set.h"

namespace quorvex {

namespace fs = std::filesystem;

fs::path GetNotesOfJob(const fs::path& transcript) {
  CUserSet& user = GetUserSet();
  const fs::path beside = fs::path(transcript).replace_extension(".not");
  std::error_code ignored;
  const bool is_among_jobs =
      fs::equivalent(beside.parent_path(), user.ResolveFolder("JOB"), ignored);
  const fs::path notes = user.ResolveFolder("NOT") / beside.filename();
  // Whoever keeps a folder for each case may give the same name to the texts of two.
  const bool are_anothers = !PathExists(transcript) && PathExists(notes);
  return !is_among_jobs && (PathExists(beside) || are_anothers) ? beside : notes;
}

std::vector<fs::path> FindDistantFiles(const fs::path& transcript) {
  CUserSet& user = GetUserSet();
  const fs::path jobs = user.ResolveFolder("JOB");
  std::vector<fs::path> files;
  std::error_code error;
  if (!fs::equivalent(transcript.parent_path(), jobs, error)) return files;
  const std::string base = PathText(transcript.stem());
  for (const auto& [type, name] : kFoldersApart) {
    const fs::path folder = user.ResolveFolder(name);
    if (fs::equivalent(folder, jobs, error)) continue;
    for (const std::string_view suffix : kJobFileEndings) {
      if (!suffix.ends_with(type)) continue;
      for (const fs::path& file : FindFiles(folder, base + std::string(suffix))) {
        if (PathText(file.filename()).starts_with(base)) files.push_back(file);
      }
    }
  }
  return files;
}

}  // namespace quorvex
