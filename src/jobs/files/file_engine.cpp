#include "jobs/files/file_engine.h"

#include <algorithm>
#include <cerrno>
#include <string>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/files/job_files.h"
#include "document/files/present_version.h"
#include "document/files/transcript_file.h"
#include "jobs/files/earlier_part.h"
#include "jobs/files/file_steps.h"
#include "jobs/files/folder_names.h"
#include "jobs/files/giving_way.h"
#include "jobs/files/trash.h"
#include "jobs/files/watched_work.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"
#include "translation/blocks/redacted_replacement.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

FileOutcome Transfer(const fs::path& source, const fs::path& target, const TransferRules& rules,
                     WatchedWork& work) {
  constexpr int kRetryLabel = 0;
  for (;;) {
    const Result done = work.Run(PathText(source.filename()), [&](const ByteWatch& watch) {
      if (!IsSameFile(source, target)) KeepOverwritten(target, FileVersion::Of(source), rules);
      return rules.move ? MoveFileWhole(source, target, watch)
                        : CopyFileWatched(source, target, watch);
    });
    if (done) return FileOutcome::kDone;
    if (work.IsCancelled()) return FileOutcome::kNotReached;
    if (ShowAlert(str::kCopyError, Buttons::kOwnLabels, done.reason()) != kRetryLabel) {
      return FileOutcome::kFailed;
    }
  }
}

FileOutcome Delete(const fs::path& file, bool to_trash, WatchedWork& work) {
  const Result done = work.Run(PathText(file.filename()), [&](const ByteWatch&) {
    if (to_trash) return MoveToTrash(file);
    return DeleteFileForced(file) ? Result::Ok() : FailureAt(file, "deleted", errno);
  });
  if (done) return FileOutcome::kDone;
  if (work.IsCancelled()) return FileOutcome::kNotReached;
  ShowExceptionMessage("", done);
  // On a full disk even the bin takes nothing, and deleting is the way out.
  const bool could_go = to_trash && PathExists(file) && !IsReadOnly(file.parent_path());
  if (could_go &&
      ShowAlert(str::kDeletePermanently, Buttons::kYesNoSafe, PathText(file)) == Answer::kYes) {
    return Delete(file, false, work);
  }
  return FileOutcome::kFailed;
}

std::string Compare(const fs::path& target, const FileVersion& present, const FileVersion& coming) {
  const bool is_newer = present.written > coming.written;
  std::string text = LoadResString(is_newer ? str::kVersionsOfNewerFile : str::kVersionsOfFile);
  ReplaceAll(text, "%1", present.ToText());
  ReplaceAll(text, "%2", coming.ToText());
  ReplaceAll(text, "%s", PathText(target));
  return text;
}

}  // namespace

int FileReport::Count(FileOutcome outcome) const {
  return static_cast<int>(std::ranges::count(outcomes, outcome));
}

bool FileReport::IsAllDone() const { return Count(FileOutcome::kDone) == std::ssize(outcomes); }

bool FileReport::IsComplete() const {
  return Count(FileOutcome::kFailed) == 0 && Count(FileOutcome::kNotReached) == 0;
}

void KeptTexts::Add(const fs::path& target, const fs::path& coming) {
  if (!HasExtension(target, "qvx")) return;
  const auto created = ReadCreation(coming);
  if (created && ReadCreation(target) == created) return;
  for (const auto& [type, folder] : kFoldersApart) {
    for (const std::string_view ending : kJobFileEndings) {
      if (ending.ends_with(type)) files_.insert(ToLowerCase(target.stem().concat(ending).native()));
    }
  }
}

bool KeptTexts::HaveNoUseFor(const fs::path& target) const {
  return files_.contains(ToLowerCase(target.filename().native())) && !PathExists(target);
}

std::vector<FileTransfer> IntoFolder(const std::vector<fs::path>& files, const fs::path& folder) {
  std::vector<FileTransfer> transfers;
  for (const fs::path& file : files) transfers.push_back({file, folder / file.filename()});
  return transfers;
}

Overwriting PrepareTarget(const fs::path& target, const FileVersion& coming,
                          const TransferRules& rules, const fs::path& source) {
  const auto gives_way = [&] {
    return IsAsItBegan(target) ||
           (rules.renews_backup && !source.empty() && IsEarlierState(target, source));
  };
  if (rules.ask_before_overwriting && PathExists(target) && !gives_way()) {
    const FileVersion present = GetPresentVersion(target);
    // What is on a later disk of a backup isn't known yet.
    const bool is_newer = coming.written != 0 && present.written > coming.written;
    // Strokes and sound that are gone can't be had again, whatever date a download has given them.
    const bool is_shorter = coming.written != 0 && present.size > coming.size &&
                            (HasExtension(target, "not") || HasExtension(target, "wav"));
    const int answer =
        ShowAlert(str::kOverwriteFile,
                  is_newer || is_shorter ? Buttons::kYesNoCancelSafe : Buttons::kYesNoCancel,
                  coming.written == 0 ? PathText(target) : Compare(target, present, coming));
    if (answer == Answer::kNo) return Overwriting::kSkip;
    if (answer != Answer::kYes) return Overwriting::kStop;
    if (!rules.renews_backup && !MayReplaceRedacted(target, source)) return Overwriting::kSkip;
  }
  // A new job may be open before it has a file, so a missing target is released too.
  const bool is_free = !rules.release_target || rules.release_target(target);
  return is_free ? Overwriting::kGoOn : Overwriting::kSkip;
}

void KeepOverwritten(const fs::path& target, const FileVersion& coming,
                     const TransferRules& rules) {
  if (!IsRegularFile(target) || !HasTrash(target.parent_path())) return;
  if (rules.renews_backup && FileVersion::Of(target).written <= coming.written) return;
  if (const Result kept = KeepInTrash(target); !kept) WriteLog(kept.reason());
}

FileReport TransferFiles(const std::vector<FileTransfer>& files, const TransferRules& rules) {
  FileReport report{std::vector(files.size(), FileOutcome::kNotReached)};
  std::uint64_t bytes = 0;
  for (const FileTransfer& file : files) bytes += GetFileSize(file.source);
  const int usual_caption = rules.move ? str::kMovingFiles : str::kCopyingFiles;
  WatchedWork work(rules.caption_id != 0 ? rules.caption_id : usual_caption, str::kWriting, bytes);
  FolderNames names;
  KeptTexts kept;
  for (std::size_t i = 0; i < files.size(); ++i) {
    const fs::path& source = files[i].source;
    const fs::path target = names.Find(files[i].target);
    // A file that is its own target is refused by the step, with no question before.
    const bool brings_nothing =
        rules.ask_before_overwriting && !rules.renews_backup && IsEarlierPart(source, target);
    Overwriting way =
        brings_nothing || kept.HaveNoUseFor(target) ? Overwriting::kSkip : Overwriting::kGoOn;
    if (way == Overwriting::kGoOn && !IsSameFile(source, target)) {
      way = PrepareTarget(target, FileVersion::Of(source), rules, source);
    }
    if (way == Overwriting::kStop) break;
    if (way == Overwriting::kSkip) {
      report.outcomes[i] = FileOutcome::kSkipped;
      kept.Add(target, source);
      work.Pass(GetFileSize(source));
      continue;
    }
    report.outcomes[i] = Transfer(source, target, rules, work);
    if (report.outcomes[i] != FileOutcome::kDone) break;
  }
  return report;
}

FileReport DeleteFiles(const std::vector<fs::path>& files, bool to_trash) {
  FileReport report{std::vector(files.size(), FileOutcome::kNotReached)};
  WatchedWork work(str::kDeleting, str::kProcessing, 0);
  for (std::size_t i = 0; i < files.size(); ++i) {
    report.outcomes[i] = Delete(files[i], to_trash, work);
    if (report.outcomes[i] != FileOutcome::kDone) break;
  }
  return report;
}

Result RenameBatch::Rename(const fs::path& from, const fs::path& to) {
  if (from == to) return Result::Ok();
  // Where the name is only the file's own in another letter case, it is free.
  const fs::path taken = FolderNames().Find(to);
  Result renamed = RenameWithoutReplacing(from, taken == from ? to : taken);
  if (renamed) done_.push_back({from, to});
  return renamed;
}

void RenameBatch::RollBack() {
  // The last first: a file may have taken the name that an earlier one gave up.
  for (; !done_.empty(); done_.pop_back()) {
    ShowExceptionMessage("", RenameWithoutReplacing(done_.back().target, done_.back().source));
  }
}

}  // namespace quorvex
