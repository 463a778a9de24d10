#include "jobs/manager/delete_rename.h"

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "document/files/open_transcript.h"
#include "document/files/saving.h"
#include "document/files/transcript_file.h"
#include "jobs/files/file_engine.h"
#include "jobs/files/trash.h"
#include "jobs/manager/job_scan.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"
#include "string_ids/settings.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

bool BeginsJob(const std::vector<fs::path>& files, std::size_t index) {
  const auto key = [&](std::size_t i) { return JobKey(JobFileName::Of(files[i]).job); };
  return index == 0 || key(index) != key(index - 1);
}

/// What the question before this file is about; empty when the last answer holds for it.
std::string NameWhatGoes(const std::vector<fs::path>& files, std::size_t index, int warning) {
  switch (warning) {
    case kWarnNever:
      return {};
    case kWarnOnce:
      return index == 0 ? LoadResString(str::kTheSelectedFiles) : "";
    case kWarnForEachFile:
      return PathText(files[index].filename());
    default:
      if (!BeginsJob(files, index)) return {};
      return LoadResString(str::kSelectedPartsOf) + ' ' + JobFileName::Of(files[index]).title();
  }
}

struct RenamedFile {
  fs::path from;
  fs::path to;
};

bool RenameAll(const std::vector<fs::path>& files, FileReleaser& release, RenameBatch& batch,
               std::vector<RenamedFile>& all) {
  std::string title;
  for (std::size_t i = 0; i < files.size(); ++i) {
    if (!release.ReleaseOpenFile(files[i], FileUse::kRemove)) return false;
    const JobFileName name = JobFileName::Of(files[i]);
    const bool is_asked = BeginsJob(files, i) || name.job.empty();
    if (is_asked) title = name.title();
    if (is_asked && !AskForFileTitle(title)) return false;
    // Who was shown the suffix, or types one, has said what it is to be.
    const bool keeps_suffix = !is_asked && title.find('_') == title.npos;
    const fs::path renamed =
        files[i].parent_path() / name.WithTitle(keeps_suffix ? title + name.suffix : title);
    if (const Result done = batch.Rename(files[i], renamed); !done) {
      ShowExceptionMessage("", done);
      return false;
    }
    all.push_back({files[i], renamed});
  }
  return true;
}

/// A transcript lists its own dictionary by the job's name, which soon belongs to another job.
/// Opening it finds that one gone and lists the new name.
void ListRenamedDictionary(const RenamedFile& file) {
  TranscriptData data;
  if (!JobFileName::Of(file.to).Is("QVX") || IsReadOnly(file.to) ||
      !ReadTranscriptHeader(file.to, data)) {
    return;
  }
  const std::vector<JobDictionaryRef>& listed = data.header.dictionaries;
  if (listed.empty() || listed.front().name != PathText(file.from.stem())) return;
  CEngDoc document;
  if (OnOpenDocument(document, file.to)) document.Get<Saving>().Finish(false);
}

}  // namespace

bool DeleteJobFiles(const std::vector<fs::path>& files, int warning, FileReleaser& release) {
  if (files.empty()) return false;
  const bool to_trash = HasTrash(files.front().parent_path());
  const int question = to_trash ? str::kMoveToRecycleBin : str::kDeletePermanently;
  std::vector<fs::path> going;
  int answer = Answer::kYes;
  for (std::size_t i = 0; i < files.size(); ++i) {
    if (const std::string what = NameWhatGoes(files, i, warning); !what.empty()) {
      answer = ShowAlert(question, Buttons::kYesNoCancel, what);
    }
    if (answer == Answer::kNo) continue;
    if (answer != Answer::kYes) return false;
    going.push_back(files[i]);
  }
  // No window closes for a file that stays.
  for (const fs::path& file : going) {
    if (!release.ReleaseOpenFile(file, FileUse::kRemove)) return true;
  }
  DeleteFiles(going, to_trash);
  return true;
}

void RenameJobFiles(const std::vector<fs::path>& files, FileReleaser& release) {
  RenameBatch batch;
  std::vector<RenamedFile> all;
  if (!RenameAll(files, release, batch, all)) return batch.RollBack();
  for (const RenamedFile& file : all) ListRenamedDictionary(file);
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
