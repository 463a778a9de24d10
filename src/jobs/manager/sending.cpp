#include "jobs/manager/sending.h"

#include <algorithm>
#include <iterator>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/name_list.h"
#include "document/files/job_files.h"
#include "jobs/backup/backup_places.h"
#include "jobs/disc/disc_writing.h"
#include "jobs/files/file_engine.h"
#include "jobs/files/file_steps.h"
#include "jobs/files/folder_names.h"
#include "jobs/files/outdated_texts.h"
#include "jobs/files/returned_dictionary.h"
#include "jobs/manager/delete_rename.h"
#include "jobs/manager/files_apart.h"
#include "jobs/manager/job_scan.h"
#include "jobs/manager/old_titles.h"
#include "jobs/manager/shared_files.h"
#include "jobs/manager/whole_files.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

bool IsOwnFolder(const std::vector<fs::path>& files, const Destination& destination) {
  return destination.kind == Destination::kFolder &&
         IsSameFile(files.front().parent_path(), destination.folder);
}

/// The room that the files need, in kilobytes. What a file replaces is room for it.
std::int64_t CountNeed(const std::vector<fs::path>& files, const Destination& destination) {
  const bool replaces =
      destination.kind == Destination::kFolder && !IsOwnFolder(files, destination);
  FolderNames names;
  std::int64_t need = 0;
  for (const fs::path& file : files) {
    const std::uint64_t existing =
        replaces ? GetFileSize(names.Find(destination.folder / file.filename())) : 0;
    need += (static_cast<std::int64_t>(GetFileSize(file)) - static_cast<std::int64_t>(existing)) /
                1024 +
            1;
  }
  return need;
}

/// Takes audio and video out of the files, and returns their names.
std::vector<std::string> LeaveMediaBehind(std::vector<fs::path>& files) {
  std::vector<std::string> names;
  std::erase_if(files, [&](const fs::path& file) {
    const bool stays = IsAudioOrVideo(JobFileName::Of(file).extension);
    if (stays) names.push_back(PathText(file.filename()));
    return stays;
  });
  return names;
}

bool AskForOtherTitle(const std::string& own, std::string& title) {
  for (title = own; AskForFileTitle(title); ShowAlert(str::kNameIsUsed)) {
    if (JobKey(title) != JobKey(own)) return true;
  }
  return false;
}

/// Has a copied transcript use the copy of its dictionary, so that the copies of a job go on
/// without the original.
void UseCopiedDictionary(const std::vector<FileTransfer>& copies, const FileReport& report) {
  const auto find = [&](std::string_view type) -> const FileTransfer* {
    for (std::size_t i = 0; i < copies.size(); ++i) {
      const bool is_copied = report.outcomes[i] == FileOutcome::kDone;
      if (is_copied && JobFileName::Of(copies[i].target).Is(type)) return &copies[i];
    }
    return nullptr;
  };
  const FileTransfer* const transcript = find("QVX");
  if (transcript && find("DIX")) ListOwnDictionary(*transcript, true);
}

/// Copies files within their folder. Those that differ in nothing but their extensions get one
/// name, which the user is asked for once.
bool CopyUnderNewNames(const std::vector<fs::path>& files, FileReleaser& release) {
  std::vector<bool> is_done(files.size());
  bool is_all_sent = true;
  for (std::size_t first = 0; first < files.size(); ++first) {
    if (is_done[first]) continue;
    const std::string own = JobFileName::Of(files[first]).title();
    std::string title;
    if (!AskForOtherTitle(own, title)) return false;
    std::vector<FileTransfer> copies;
    for (std::size_t i = first; i < files.size(); ++i) {
      const JobFileName name = JobFileName::Of(files[i]);
      if (JobKey(name.title()) != JobKey(own)) continue;
      copies.push_back({files[i], files[i].parent_path() / name.WithTitle(title)});
      is_done[i] = true;
    }
    const FileReport report = TransferFiles(copies, {.release_target = release.ForTargets()});
    UseCopiedDictionary(copies, report);
    TellOldTitles(copies);
    if (!report.IsComplete()) return false;
    is_all_sent = is_all_sent && report.IsAllDone();
  }
  return is_all_sent;
}

/// Whether this is a dictionary that comes back, as on a scopist's stick. It has been joined with
/// the one here then, and stays where it is.
bool ComesBack(const fs::path& file, const fs::path& target, const fs::path& folder) {
  const fs::path transcript = StoredPath(PathText(file.stem()) + ".qvx", folder);
  return (IsJob(transcript) || IsDictionaryOfAllJobs(target)) &&
         JoinReturnedDictionary(file, target, transcript);
}

bool SendToFolder(const std::vector<fs::path>& files, bool move, const Destination& destination,
                  FileReleaser& release) {
  if (IsOwnFolder(files, destination)) return CopyUnderNewNames(files, release);
  std::vector<FileTransfer> transfers;
  for (const fs::path& file : files) {
    const fs::path name = file.filename();
    const fs::path target = FindPlaceAmongJobs(destination.folder, name) / name;
    // Of a job with files in several folders, some may lie there already.
    if (IsSameFile(file, target) || ComesBack(file, target, destination.folder)) continue;
    transfers.push_back({file, target});
  }
  // Without its text, nothing of a job is put beside another one.
  std::ranges::stable_partition(
      transfers, [](const FileTransfer& file) { return HasExtension(file.source, "QVX"); });
  return TransferFiles(transfers, {.move = move, .release_target = release.ForTargets()})
      .IsAllDone();
}

/// The transcript from which a text was made: "Smith_1_FULL.pdf" from "Smith_1.qvx", or from
/// "Smith.qvx" if there is none. Empty without either.
fs::path FindTranscriptOf(const fs::path& file, FolderNames& names) {
  std::string title = file.stem();
  for (std::size_t end = title.size(); end != title.npos; end = title.rfind('_')) {
    title.resize(end);
    const fs::path transcript = names.Find(file.parent_path() / (title + ".qvx"));
    if (PathExists(transcript)) return transcript;
  }
  return {};
}

/// Asks before texts go out that are older than their transcript, unless that goes along.
bool MayGoOut(const std::vector<fs::path>& files) {
  FolderNames names;
  OutdatedTexts outdated;
  for (const fs::path& file : files) {
    const fs::path transcript = FindTranscriptOf(file, names);
    if (transcript.empty() || std::ranges::count(files, transcript) > 0) continue;
    outdated.Add(file, GetLastChange(transcript));
  }
  return outdated.MayGoOut();
}

/// A separated volume has its sound and its strokes in the files of its job. Among the jobs these
/// are found wherever they lie. Returns what is to go along.
std::vector<fs::path> AskWhatGoesAlong(const std::vector<fs::path>& files,
                                       const Destination& destination) {
  const bool stays_here = destination.kind == Destination::kFolder &&
                          (IsJob(destination.folder / "job.qvx") ||
                           (!files.empty() && IsOwnFolder(files, destination)));
  if (stays_here) return {};
  // Whoever gets a volume by mail may be counsel, and not the scopist.
  return AskForFilesOfOthers(
      files, destination.kind == Destination::kEmail ? Buttons::kYesNoSafe : Buttons::kYesNo);
}

}  // namespace

void CopyMoveFiles(std::vector<fs::path> files, bool move, Destination destination,
                   FileReleaser& release, const MailFiles& mail) {
  move = move && destination.kind == Destination::kFolder;
  files = AddFilesApart(files);
  const std::vector<fs::path> of_others = AskWhatGoesAlong(files, destination);
  if (move) {
    // They stay where others need them.
    if (!of_others.empty()) CopyMoveFiles(of_others, false, destination, release, mail);
    KeepUsersFiles(files);
    KeepListedDictionaries(files);
    // Among the jobs, a recording is found wherever it lies.
    if (!IsJob(destination.folder / "job.qvx")) KeepNotesAndSound(files);
  } else {
    std::ranges::copy(of_others, std::back_inserter(files));
  }
  if (files.empty() || (move && IsOwnFolder(files, destination))) return;
  for (const fs::path& file : files) {
    if (!release.ReleaseOpenFile(file, move ? FileUse::kRemove : FileUse::kRead)) return;
  }
  if (destination.kind != Destination::kFolder && !MayGoOut(files)) return;
  if (destination.kind == Destination::kEmail && !MayMailWhole(files)) return;
  std::optional<ReadyDisc> disc;
  if (destination.kind == Destination::kDisc) {
    if (disc = PrepareDisc(); !disc) return;
    destination.room = disc->room;
  }
  const auto fits = [&] {
    return !files.empty() && ((move && IsOnSameDisk(files.front(), destination.folder)) ||
                              CountNeed(files, destination) <= destination.room);
  };
  const std::vector<std::string> left_behind =
      fits() ? std::vector<std::string>() : LeaveMediaBehind(files);
  if (!fits()) {
    ShowAlert(str::kNotEnoughSpace);
    return;
  }
  const bool is_all_sent = disc ? WriteDisc(*disc, files)
                           : destination.kind == Destination::kEmail
                               ? mail(files)
                               : SendToFolder(files, move, destination, release);
  if (left_behind.empty()) {
    if (disc && is_all_sent) ShowAlert(str::kFileOperationComplete);
    return;
  }
  ShowAlert(is_all_sent ? str::kMediaFilesNotSent : str::kMediaFilesLeftBehind, Buttons::kOk,
            ListNames(left_behind));
}

}  // namespace quorvex
