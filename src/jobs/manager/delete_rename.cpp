#include "jobs/manager/delete_rename.h"

#include <algorithm>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/name_list.h"
#include "core/text/strings.h"
#include "document/files/case_files.h"
#include "document/files/close_renaming.h"
#include "document/files/job_files.h"
#include "document/files/open_transcript.h"
#include "document/files/saving.h"
#include "document/files/transcript_file.h"
#include "jobs/files/file_steps.h"
#include "jobs/files/trash.h"
#include "jobs/manager/exhibits.h"
#include "jobs/manager/files_apart.h"
#include "jobs/manager/job_scan.h"
#include "jobs/manager/old_titles.h"
#include "jobs/manager/shared_files.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"
#include "string_ids/settings.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// What the question before this file is about; empty when the last answer holds for it.
std::string NameWhatGoes(const std::vector<fs::path>& files, std::size_t index, int warning) {
  const bool is_apart = files[index].parent_path() != files.front().parent_path();
  if (warning == kWarnNever) return {};
  if (warning == kWarnForEachFile) {
    return PathText(is_apart ? files[index] : files[index].filename());
  }
  if (warning == kWarnOnce ? index != 0 : !BeginsJob(files, index)) return {};
  std::string text =
      LoadResString(warning == kWarnOnce ? str::kTheSelectedFiles : str::kSelectedPartsOf);
  if (warning != kWarnOnce) text += ' ' + JobFileName::Of(files[index]).title();
  std::vector<std::string> archives;
  std::vector<std::string> elsewhere;
  for (std::size_t i = index; i < files.size(); ++i) {
    if (i != index && warning != kWarnOnce && BeginsJob(files, i)) break;
    if (JobFileName::Of(files[i]).Is("ZIP")) archives.push_back(PathText(files[i].filename()));
    if (files[i].parent_path() != files.front().parent_path()) {
      elsewhere.push_back(PathText(files[i]));
    }
  }
  // Whoever has just packed a job to delete it wants to keep the archive.
  if (!archives.empty()) {
    text += ' ' + LoadResString(str::kWithArchives) + '\n' + ListNames(archives) + '\n';
  }
  if (elsewhere.empty()) return text;
  return text + ' ' + LoadResString(str::kWithFilesElsewhere) + '\n' + ListNames(elsewhere) + '\n';
}

/// Renames what a job has in other folders, once no transcript has the old name any more.
bool RenameDistantFiles(const FileTransfer& transcript, FileReleaser& release, RenameBatch& batch) {
  const std::u16string old_key = JobKey(JobFileName::Of(transcript.source).job);
  const auto has_old_name = [&](const fs::path& other) {
    return other != transcript.target && JobKey(JobFileName::Of(other).job) == old_key;
  };
  if (!JobFileName::Of(transcript.target).Is("QVX") ||
      std::ranges::any_of(FindFiles(transcript.source.parent_path(), "*.qvx"), has_old_name)) {
    return true;
  }
  const std::size_t old_size = PathText(transcript.source.stem()).size();
  for (const fs::path& file : FindDistantFiles(transcript.source)) {
    if (!release.ReleaseOpenFile(file, FileUse::kRemove)) return false;
    const std::string name =
        PathText(transcript.target.stem()) + PathText(file.filename()).substr(old_size);
    const Result done = batch.Rename(file, file.parent_path() / NameFromText(name));
    ShowExceptionMessage("", done);
    if (!done) return false;
  }
  return true;
}

bool RenameAll(const std::vector<fs::path>& files, FileReleaser& release, RenameBatch& batch,
               std::vector<FileTransfer>& all) {
  std::string title;
  for (std::size_t i = 0; i < files.size(); ++i) {
    if (!release.ReleaseOpenFile(files[i], FileUse::kRemove)) return false;
    const JobFileName name = JobFileName::Of(files[i]);
    const bool is_asked = BeginsJob(files, i) || name.job.empty();
    if (is_asked) title = name.title();
    if (is_asked && !AskForFileTitle(title)) return false;
    // A user who was shown the suffix, or types one, has said what it is to be.
    const bool keeps_suffix = !is_asked && title.find('_') == title.npos;
    const fs::path renamed =
        files[i].parent_path() / name.WithTitle(keeps_suffix ? title + name.suffix : title);
    if (const Result done = batch.Rename(files[i], renamed); !done) {
      ShowExceptionMessage("", done);
      return false;
    }
    all.push_back({files[i], renamed});
  }
  return std::ranges::all_of(
      all, [&](const FileTransfer& file) { return RenameDistantFiles(file, release, batch); });
}

}  // namespace

bool DeleteJobFiles(std::vector<fs::path> files, int warning, FileReleaser& release,
                    Buttons buttons) {
  KeepUsersFiles(files);
  if (files.empty()) return false;
  files = AddFilesApart(files);
  KeepListedDictionaries(files);
  KeepNotesAndSound(files);
  if (files.empty()) return false;
  const bool to_trash = HasTrash(files.front().parent_path());
  const int question = to_trash ? str::kMoveToRecycleBin : str::kDeletePermanently;
  std::vector<fs::path> going;
  int answer = Answer::kYes;
  for (std::size_t i = 0; i < files.size(); ++i) {
    if (const std::string what = NameWhatGoes(files, i, warning); !what.empty()) {
      answer = ShowAlert(question, buttons, what);
    }
    if (answer == Answer::kNo) continue;
    if (answer != Answer::kYes) return false;
    going.push_back(files[i]);
  }
  // Only what really goes is released, so no window closes for a file that stays.
  for (const fs::path& file : going) {
    if (!release.ReleaseOpenFile(file, FileUse::kRemove)) return true;
  }
  DeleteFiles(going, to_trash);
  return true;
}

fs::path RenameJobFiles(std::vector<fs::path> files, FileReleaser& release) {
  KeepUsersFiles(files);
  KeepListedDictionaries(files);
  RenameBatch batch;
  std::vector<FileTransfer> all;
  if (!RenameAll(files, release, batch, all)) {
    batch.RollBack();
    return {};
  }
  for (const FileTransfer& file : all) {
    TranscriptData data;
    if (JobFileName::Of(file.target).Is("QVX") && ReadTranscriptInfo(file.target, data)) {
      FollowRenamedTranscript(file.source, file.target, data.info[DocInfoKey::kDateTime]);
    }
    // Opening a transcript finds that its dictionary has gone, and lists the new name.
    ListOwnDictionary(file, false);
  }
  FollowRenamedExhibits(all);
  TellOldTitles(all);
  return all.empty() ? fs::path() : all.front().target;
}

void ListOwnDictionary(const FileTransfer& file, bool has_copy) {
  TranscriptData data;
  if (!JobFileName::Of(file.target).Is("QVX") || IsReadOnly(file.target) ||
      !ReadTranscriptHeader(file.target, data)) {
    return;
  }
  const std::vector<JobDictionaryRef>& listed = data.header.dictionaries;
  if (listed.empty() || GetFileNamePart(listed.front().name) != PathText(file.source.stem())) {
    return;
  }
  CEngDoc document;
  if (!OnOpenDocument(document, file.target)) return;
  if (has_copy) {
    document.EditHeaderKeepingLayout().dictionaries.front().name = NameOwnDictionary(file.target);
  } else {
    TakeOwnDictionary(document);  // the old one stays where others list it
  }
  document.Get<Saving>().Finish(false);
}

bool AskForFileTitle(std::string& title) {
  while (AskForName(str::kEnterFileName, title)) {
    title = TrimBlanks(title);
    if (title.empty()) return false;
    if (IsPlainFileName(title)) return true;
    ShowAlert(str::kInvalidCharacters, Buttons::kOk, "\\ / :");
  }
  return false;
}

}  // namespace quorvex
