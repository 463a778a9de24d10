#include "document/files/job_files.h"

#include <string>
#include <system_error>
#include <utility>

#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "settings/user_set.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

bool IsJobFolder(const fs::path& folder) {
  std::error_code ignored;
  return fs::equivalent(folder, GetUserSet().ResolveFolder("JOB"), ignored);
}

/// Whether the user keeps neither notes nor recordings in a folder of their own.
bool KeepsFilesTogether() {
  CUserSet& user = GetUserSet();
  return IsJobFolder(user.ResolveFolder("NOT")) && IsJobFolder(user.ResolveFolder("WAVREC"));
}

}  // namespace

fs::path GetNotesOfJob(const fs::path& transcript) {
  CUserSet& user = GetUserSet();
  const fs::path beside = fs::path(transcript).replace_extension(".not");
  const fs::path apart = user.ResolveFolder("NOT") / beside.filename();
  if (!transcript.has_parent_path() || IsJobFolder(transcript.parent_path())) return apart;
  const bool are_beside =
      PathExists(beside) || HasNamesake(transcript) || (KeepsFilesTogether() && !PathExists(apart));
  return are_beside ? beside : apart;
}

fs::path FindPlaceForNotes(const fs::path& transcript) {
  const fs::path notes = GetNotesOfJob(transcript);
  const bool are_anothers = !PathExists(transcript) && PathExists(notes);
  return are_anothers ? fs::path(transcript).replace_extension(".not") : notes;
}

fs::path FindPlaceForText(const fs::path& notes) {
  CUserSet& user = GetUserSet();
  const fs::path jobs = user.ResolveFolder("JOB");
  const fs::path beside = fs::path(notes).replace_extension(".qvx");
  std::error_code ignored;
  const bool is_apart = fs::equivalent(notes.parent_path(), user.ResolveFolder("NOT"), ignored);
  const bool is_in_case = MakeRelativePath(notes, jobs).is_relative() || PathExists(beside);
  return is_apart || !is_in_case ? jobs / beside.filename() : beside;
}

bool HasNamesake(const fs::path& transcript) {
  return !IsJobFolder(transcript.parent_path()) &&
         PathExists(GetUserSet().ResolveFolder("JOB") / transcript.filename());
}

std::vector<fs::path> FindDistantFiles(const fs::path& transcript) {
  CUserSet& user = GetUserSet();
  const fs::path jobs = user.ResolveFolder("JOB");
  std::vector<fs::path> files;
  std::error_code error;
  if (!IsJobFolder(transcript.parent_path())) return files;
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
