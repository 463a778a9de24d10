#include "document/files/job_files.h"

#include <string>
#include <system_error>
#include <utility>

#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "settings/user_set.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

/// A file's folder, relative to one below which it lies. Otherwise the absolute path.
fs::path GetCaseFolder(const fs::path& file, const fs::path& folder) {
  return MakeRelativePath(file.parent_path(), folder);
}

}  // namespace

bool IsAmongJobs(const fs::path& transcript) {
  std::error_code ignored;
  return !transcript.has_parent_path() ||
         fs::equivalent(transcript.parent_path(), GetUserSet().ResolveFolder("JOB"), ignored);
}

bool HasNamesake(const fs::path& transcript) {
  return !IsAmongJobs(transcript) &&
         PathExists(GetUserSet().ResolveFolder("JOB") / transcript.stem().concat(".qvx"));
}

fs::path GetFolderFor(const fs::path& transcript, std::string_view name) {
  CUserSet& user = GetUserSet();
  const fs::path folder = user.ResolveFolder(name);
  const fs::path of_case = GetCaseFolder(transcript, user.ResolveFolder("JOB"));
  if (IsAmongJobs(transcript) || of_case.is_absolute()) return folder;
  (void)MakeDirectory(folder / of_case);
  return folder / of_case;
}

fs::path FindFileOfJob(const fs::path& transcript, std::string_view folder,
                       std::string_view ending) {
  const fs::path name = transcript.stem().concat(ending);
  const fs::path common = GetUserSet().ResolveFolder(folder) / name;
  if (IsAmongJobs(transcript)) return common;
  const fs::path beside = transcript.parent_path() / name;
  if (PathExists(beside)) return beside;
  const fs::path own = GetFolderFor(transcript, folder) / name;
  const bool is_in_case = own != common;
  if (is_in_case && PathExists(own)) return own;
  // Earlier versions kept the files of cases together with those of all other jobs.
  if ((!is_in_case || PathExists(common)) && !HasNamesake(transcript)) return common;
  return is_in_case ? own : beside;
}

fs::path GetNotesOfJob(const fs::path& transcript) {
  return FindFileOfJob(transcript, "NOT", ".not");
}

fs::path FindPlaceForNotes(const fs::path& transcript) {
  const fs::path notes = GetNotesOfJob(transcript);
  const bool are_anothers = !PathExists(transcript) && PathExists(notes);
  return are_anothers && !IsAmongJobs(transcript) ? fs::path(transcript).replace_extension(".not")
                                                  : notes;
}

fs::path GetTranscriptOf(const fs::path& notes) {
  CUserSet& user = GetUserSet();
  const fs::path jobs = user.ResolveFolder("JOB");
  const fs::path folder = user.ResolveFolder("NOT");
  const fs::path beside = fs::path(notes).replace_extension(".qvx");
  const fs::path of_case = GetCaseFolder(notes, folder);
  // One of the two folders may lie in the other.
  const bool is_among_texts =
      GetCaseFolder(notes, jobs).is_relative() && MakeRelativePath(jobs, folder).is_relative();
  return of_case.is_absolute() || is_among_texts
             ? beside
             : (jobs / of_case / beside.filename()).lexically_normal();
}

fs::path FindPlaceForText(const fs::path& notes) {
  const fs::path jobs = GetUserSet().ResolveFolder("JOB");
  const fs::path text = GetTranscriptOf(notes);
  return GetCaseFolder(text, jobs).is_relative() || PathExists(text) ? text
                                                                     : jobs / text.filename();
}

std::vector<fs::path> FindDistantFiles(const fs::path& transcript) {
  CUserSet& user = GetUserSet();
  std::vector<fs::path> files;
  std::error_code error;
  const bool is_in_case = GetCaseFolder(transcript, user.ResolveFolder("JOB")).is_relative();
  if (!is_in_case && !IsAmongJobs(transcript)) return files;
  const std::string base = PathText(transcript.stem());
  for (const auto& [type, name] : kFoldersApart) {
    const fs::path folder = GetFolderFor(transcript, name);
    if (fs::equivalent(folder, transcript.parent_path(), error)) continue;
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
