#include "document/files/close_renaming.h"

#include <algorithm>
#include <string>
#include <vector>

#include "core/files/file_prompts.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/document_registry.h"
#include "document/files/backup_copies.h"
#include "document/files/job_files.h"
#include "document/files/saving.h"
#include "document/job/job_dictionaries.h"
#include "document/job/live_job.h"
#include "settings/files/unsaved_settings.h"
#include "settings/user_set.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

struct Renaming {
  fs::path from;
  fs::path to;
};

/// The files that the job has, in whatever letter case their extensions are, with their new names.
std::vector<Renaming> PlanRenaming(const fs::path& transcript, std::string_view name) {
  const fs::path folder = transcript.parent_path();
  const std::string base = PathText(transcript.stem());
  std::vector<Renaming> plan;
  for (const std::string_view suffix : kJobFileEndings) {
    for (const fs::path& file : FindFiles(folder, base + std::string(suffix))) {
      const std::string found = PathText(file.filename());
      // Files whose names only differ from the job's in letter case may belong to another job.
      if (!found.starts_with(base)) continue;
      plan.push_back({file, folder / NameFromText(std::string(name) + found.substr(base.size()))});
    }
  }
  for (const fs::path& file : FindDistantFiles(transcript)) {
    const std::string rest = PathText(file.filename()).substr(base.size());
    plan.push_back({file, file.parent_path() / NameFromText(std::string(name) + rest)});
  }
  return plan;
}

/// Whether there is already a file that would belong to a job of this name.
bool IsTaken(const fs::path& folder, std::string_view name) {
  if (!FindDistantFiles(folder / NameFromText(std::string(name) + ".qvx")).empty()) return true;
  return std::any_of(std::begin(kJobFileEndings), std::end(kJobFileEndings),
                     [&](std::string_view suffix) {
                       return !FindFiles(folder, std::string(name) + std::string(suffix)).empty();
                     });
}

bool IsOpen(const fs::path& file) {
  const DocumentRegistry& registry = DocumentRegistry::Get();
  return registry.notes.FindOpen(file) != nullptr ||
         registry.dictionaries.FindOpen(file) != nullptr;
}

/// Changes the names of the job's dictionaries in its list, since another job may soon use the old
/// names.
void FollowRenaming(CEngDoc& document, std::string_view old_name, const std::string& name) {
  for (std::size_t i = 0; i < document.header().dictionaries.size(); ++i) {
    if (document.header().dictionaries[i].name == old_name &&
        GetJobDictionaryPath(document, static_cast<int>(i), 0).empty()) {
      document.EditHeaderKeepingLayout().dictionaries[i].name = name;
    }
  }
}

Result RenameJob(CEngDoc& document, std::string_view name) {
  const std::vector<Renaming> plan = PlanRenaming(document.GetPath(), name);
  const auto& close_windows = DocumentRegistry::Get().hooks.close_windows;
  for (const Renaming& file : plan) {
    if (close_windows) close_windows(file.from);
  }
  // Looking up suggestions may have opened them again while the user was asked.
  CloseJobDictionaries(document);
  // A file that is still open would be written again under its old name.
  for (const Renaming& file : plan) {
    if (IsOpen(file.from)) {
      return Result::Failure(PathText(file.from) + " is still open. The job keeps its name.");
    }
  }
  std::error_code error;
  for (std::size_t done = 0; done < plan.size(); ++done) {
    fs::rename(plan[done].from, plan[done].to, error);
    if (!error) continue;
    std::error_code ignored;
    while (done-- > 0) fs::rename(plan[done].to, plan[done].from, ignored);
    return Result::Failure("The files of the job could not be renamed: " + error.message() + ".");
  }
  return Result::Ok();
}

}  // namespace

bool HasAutomaticName(const fs::path& transcript) {
  const std::string name = PathText(transcript.stem());
  return name.size() >= 3 && name.starts_with("RT") && IsDigitChar(name[2]);
}

void AskForJobName(CEngDoc& document) {
  const fs::path path = document.GetPath();
  const std::string old_name = PathText(path.stem());
  std::string name = old_name;
  for (;;) {
    if (!AskForName(str::kEnterFileName, name)) return;
    name = TrimBlanks(name);
    if (name.empty() || ToUpperCase(name) == ToUpperCase(old_name)) return;
    if (!IsPlainFileName(name)) {
      ShowAlert(str::kInvalidCharacters, Buttons::kOk, "\\ / :");
    } else if (IsTaken(path.parent_path(), name)) {
      ShowAlert(str::kNameIsUsed);
    } else {
      break;
    }
  }
  if (const Result renamed = RenameJob(document, name); !renamed) {
    ShowExceptionMessage("", renamed);
    return;
  }
  document.SetPath(path.parent_path() / (NameFromText(name) + path.extension().native()));
  if (!document.Get<Saving>().Claim()) document.DisableSaving();
  FollowRenamedTranscript(path, document.GetPath(), document.GetInfoString(DocInfoKey::kDateTime));
  FollowRenaming(document, old_name, name);
  const auto& tell = DocumentRegistry::Get().hooks.speech_file_renamed;
  const fs::path voice = GetUserSet().ResolveFolder("VOICE");
  if (tell) tell(voice / path.stem().concat(".dra"), voice / NameFromText(name + ".dra"));
}

void FollowRenamedTranscript(const fs::path& from, const fs::path& to,
                             const std::u16string& date_time) {
  CUserSet& user = GetUserSet();
  BackupCopies(user.ResolveFolder("BACKUP"), from, date_time).FollowTo(to);
  std::string& last_job = user.settings.general.last_job;
  if (StoredPath(last_job, from.parent_path()) == from) {
    last_job = PathText(to);
    KeepUnsavedSettings(user);  // so that this job is offered after a crash
  }
  if (FindLiveJob() == from) KeepLiveJob(to);
  const auto& tell = DocumentRegistry::Get().hooks.transcript_renamed;
  if (tell) tell(from, to);
}

}  // namespace quorvex
