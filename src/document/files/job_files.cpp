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
  if (!is_among_jobs && PathExists(beside)) return beside;
  return user.ResolveFolder("NOT") / beside.filename();
}

fs::path FindPlaceForNotes(const fs::path& transcript) {
  const fs::path notes = GetNotesOfJob(transcript);
  const bool are_anothers = !PathExists(transcript) && PathExists(notes);
  return are_anothers ? fs::path(transcript).replace_extension(".not") : notes;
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
