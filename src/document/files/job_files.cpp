#include "document/files/job_files.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <string>
#include <system_error>
#include <utility>

#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "document/document_registry.h"
#include "document/files/notes_owner.h"
#include "document/files/transcript_file.h"
#include "settings/user_set.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

/// A folder of the user's, named as open documents are, also behind a link.
fs::path GetFolder(std::string_view name) { return WholePath(GetUserSet().ResolveFolder(name)); }

/// A file's folder, relative to one below which it lies. Otherwise the absolute path.
fs::path GetCaseFolder(const fs::path& file, const fs::path& folder) {
  return MakeRelativePath(file.parent_path(), folder);
}

/// The volume of a case of which a text from elsewhere is a copy, as on its way back from a
/// scopist, or where it lay itself before somebody moved it without its files. It lists the
/// dictionary of that place.
fs::path FindVolume(const fs::path& copy) {
  TranscriptData data;
  const auto open = DocumentRegistry::Get().transcripts.FindOpen(copy);
  if (!open && !ReadTranscriptHeader(copy, data)) return {};
  const auto& listed = open ? open->header().dictionaries : data.header.dictionaries;
  const fs::path job = listed.empty() ? fs::path() : FindFormerPlace(copy, listed.front().name);
  const bool is_of_case = job.stem() == copy.stem() && !GetCaseOf(job.parent_path()).empty();
  if (!is_of_case) return {};
  const bool is_it = PathExists(job) ? ReadCreation(job) == ReadCreation(copy)
                                     : PathExists(FindFileOfJob(job, "NOT", ".not"));
  return is_it ? job : fs::path();
}

fs::path GetNamesake(const fs::path& transcript) {
  return GetFolder("JOB") / transcript.stem().concat(".qvx");
}

}  // namespace

bool IsAmongJobs(const fs::path& transcript) {
  std::error_code ignored;
  return !transcript.has_parent_path() ||
         fs::equivalent(transcript.parent_path(), GetFolder("JOB"), ignored);
}

bool IsJob(const fs::path& transcript) {
  return IsAmongJobs(transcript) || !GetCaseOf(transcript.parent_path()).empty();
}

bool HasNamesake(const fs::path& transcript) {
  return !IsAmongJobs(transcript) && PathExists(GetNamesake(transcript));
}

bool HasNameOfAnother(const fs::path& transcript) {
  if (IsAmongJobs(transcript)) return false;
  const fs::path namesake = GetNamesake(transcript);
  if (PathExists(namesake)) return ReadCreation(transcript) != ReadCreation(namesake);
  return AreNotesOfAnother(GetFolder("NOT") / transcript.stem().concat(".not"), transcript);
}

fs::path FindFormerPlace(const fs::path& transcript, std::string_view dictionary) {
  if (dictionary.empty()) return {};
  const fs::path named = StoredPath(std::string(dictionary) + ".qvx", GetFolder("JOB"));
  return named == WholePath(transcript) ? fs::path() : named;
}

bool IsNamedAfterAnother(const fs::path& transcript, std::string_view dictionary) {
  const fs::path other = FindFormerPlace(transcript, dictionary);
  if (other.empty() || !PathExists(other)) return false;
  return IsJob(transcript) || ReadCreation(transcript) != ReadCreation(other);
}

fs::path GetCaseOf(const fs::path& folder) {
  const fs::path of_case = MakeRelativePath(folder, GetFolder("JOB"));
  return of_case.is_absolute() || of_case == "." ? fs::path() : of_case;
}

std::vector<fs::path> ListFoldersWith(std::string_view type, const fs::path& within) {
  constexpr int kDeepest = 3;
  std::set<fs::path> folders;
  std::error_code error;
  fs::recursive_directory_iterator entry(within, fs::directory_options::skip_permission_denied,
                                         error);
  for (; !error && entry != fs::recursive_directory_iterator(); entry.increment(error)) {
    const bool is_hidden = entry->path().filename().native()[0] == '.';  // such as a disk's trash
    if (is_hidden || entry.depth() == kDeepest) entry.disable_recursion_pending();
    if (entry.depth() > 0 && HasExtension(entry->path(), type)) {
      folders.insert(entry->path().parent_path());
    }
  }
  return {folders.begin(), folders.end()};
}

std::vector<fs::path> ListFoldersOfCases() { return ListFoldersWith("qvx", GetFolder("JOB")); }

std::vector<fs::path> ListJobs() {
  std::vector<fs::path> jobs = FindFiles(GetUserSet().ResolveFolder("JOB"), "*.qvx");
  for (const fs::path& folder : ListFoldersOfCases()) {
    std::ranges::move(FindFiles(folder, "*.qvx"), std::back_inserter(jobs));
  }
  return jobs;
}

std::vector<fs::path> FindJobsCreatedAt(const std::u16string& created) {
  std::vector<fs::path> jobs = created.empty() ? std::vector<fs::path>() : ListJobs();
  std::erase_if(jobs, [&](const fs::path& job) { return ReadCreation(job) != created; });
  return jobs;
}

fs::path GetFolderFor(const fs::path& transcript, std::string_view name) {
  const fs::path folder = GetFolder(name);
  const fs::path of_case = GetCaseOf(transcript.parent_path());
  if (of_case.empty()) {
    const fs::path volume = IsAmongJobs(transcript) ? fs::path() : FindVolume(transcript);
    if (!volume.empty()) return GetFolderFor(volume, name);
    return HasNameOfAnother(transcript) ? transcript.parent_path() : folder;
  }
  if (IsFolder(transcript.parent_path())) (void)MakeDirectory(folder / of_case);
  return folder / of_case;
}

fs::path FindFileOfJob(const fs::path& transcript, std::string_view folder,
                       std::string_view ending) {
  const fs::path name = transcript.stem().concat(ending);
  const fs::path common = GetFolder(folder) / name;
  if (IsAmongJobs(transcript)) return common;
  const fs::path beside = transcript.parent_path() / name;
  if (PathExists(beside)) return beside;
  const fs::path own = GetFolderFor(transcript, folder) / name;
  return own == common && HasNamesake(transcript) ? beside : own;
}

fs::path FindNamedFile(const fs::path& transcript, std::string_view name) {
  const fs::path folder = transcript.parent_path();
  const fs::path named = GetUserSet().ResolveFolder({}, name);
  const fs::path file = named.is_absolute() ? named : StoredPath(name, folder);
  const bool is_there = IsRegularFile(file);
  // The text may have been copied from one of the folders above the file.
  for (fs::path former = file.parent_path(); former != folder && former.has_relative_path();
       former = former.parent_path()) {
    const fs::path own = StoredPath(PathText(file.lexically_relative(former)), folder);
    if (IsRegularFile(own) && (!is_there || !FindFiles(former, "*.qvx").empty())) return own;
  }
  return is_there ? file : StoredPath(PathText(file.filename()), folder);
}

fs::path GetNotesOfJob(const fs::path& transcript) {
  return FindFileOfJob(transcript, "NOT", ".not");
}

fs::path FindPlaceForNotes(const fs::path& transcript) {
  const fs::path notes = GetNotesOfJob(transcript);
  const bool are_anothers = !PathExists(transcript) && PathExists(notes);
  return are_anothers && !IsJob(transcript) ? fs::path(transcript).replace_extension(".not")
                                            : notes;
}

fs::path GetTranscriptOf(const fs::path& notes, std::string_view name) {
  const fs::path jobs = GetFolder("JOB");
  const fs::path folder = GetFolder(name);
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
  const fs::path jobs = GetFolder("JOB");
  const fs::path text = GetTranscriptOf(notes);
  return GetCaseFolder(text, jobs).is_relative() || PathExists(text) ? text
                                                                     : jobs / text.filename();
}

std::vector<fs::path> FindFilesOfJob(const fs::path& folder, const fs::path& transcript,
                                     std::string_view type) {
  std::vector<fs::path> files;
  const std::string base = PathText(transcript.stem());
  for (const std::string_view suffix : kJobFileEndings) {
    if (!suffix.ends_with(type)) continue;
    for (const fs::path& file : FindFiles(folder, base + std::string(suffix))) {
      if (PathText(file.filename()).starts_with(base)) files.push_back(file);
    }
  }
  return files;
}

std::vector<fs::path> FindDistantFiles(const fs::path& transcript) {
  std::vector<fs::path> files;
  std::error_code error;
  for (const auto& [type, name] : kFoldersApart) {
    const fs::path folder = FindFileOfJob(transcript, name, type).parent_path();
    if (fs::equivalent(folder, transcript.parent_path(), error)) continue;
    std::ranges::move(FindFilesOfJob(folder, transcript, type), std::back_inserter(files));
  }
  return files;
}

}  // namespace quorvex
