#include "jobs/backup/disk_set_reader.h"

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <optional>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "jobs/backup/disk_set.h"
#include "jobs/files/file_steps.h"
#include "jobs/files/watched_work.h"
#include "string_ids/backup.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

std::optional<fs::file_time_type> GetDate(const fs::path& file) {
  std::error_code error;
  const fs::file_time_type date = fs::last_write_time(file, error);
  return error ? std::nullopt : std::optional(date);
}

/// Whether this piece belongs to the file that the last disk has begun. Last week's set has the
/// same names and markers, but every piece bears the date of its file. The user decides, since
/// disks that were copied may have lost their dates.
bool MayJoin(const fs::path& piece, fs::file_time_type date_of_file) {
  constexpr std::chrono::seconds kCoarsestDate{2};
  const auto date = GetDate(piece);
  return (date && std::chrono::abs(*date - date_of_file) <= kCoarsestDate) ||
         ShowAlert(str::kDiskSeemsAnother, Buttons::kYesNoSafe, PathText(piece.filename())) ==
             Answer::kYes;
}

}  // namespace

bool PromptForRestoreDisk(const fs::path& folder, int disk) {
  while (AskForDisk(str::kInsertBackupMedium, disk, folder)) {
    const std::vector<int> markers = FindMarkers(folder);
    if (markers.empty() ? disk == 1 : markers.front() == disk) return true;
    ShowAlert(str::kDiskIsAnother, Buttons::kOk, IntToString(disk));
  }
  return false;
}

FileReport DiskSetReader::Read(const std::vector<FileTransfer>& files) {
  for (const FileTransfer& file : files) {
    const auto listed = std::ranges::find_if(
        listed_, [&](const std::string& name) { return StoredPath(name, folder_) == file.source; });
    wanted_.push_back({static_cast<std::size_t>(listed - listed_.begin()), file.target});
  }
  {
    WatchedWork work(cmd::kRestore, str::kWriting, 0);
    while (ReadDisk(work) && NeedsMore() && ChangeDisk()) {
    }
  }
  FileReport report;
  for (const Wanted& file : std::exchange(wanted_, {})) report.outcomes.push_back(file.outcome);
  return report;
}

/// Reads the pieces that this disk has of the wanted files. False after a failure.
bool DiskSetReader::ReadDisk(WatchedWork& work) {
  const std::size_t begin = ended_;
  const std::size_t end = FindEndOfDisk();
  // Only the last file of a disk can go on, and only if it ends with a whole block.
  const bool may_go_on = end > 0 && GetFileSize(PieceAt(end - 1)) % kDiskBlock == 0;
  ended_ = IsLastDisk(folder_, disk_) ? listed_.size() : std::max(begin, end - may_go_on);
  for (Wanted& file : wanted_) {
    if (file.place < begin || file.place >= listed_.size()) continue;
    if (IsRegularFile(PieceAt(file.place)) && !ReadPiece(file, work)) return false;
    if (!file.joined || file.place >= ended_) continue;
    KeepOverwritten(file.target, {}, {});
    if (!Settle(file, file.joined->Commit())) return false;
  }
  return true;
}

bool DiskSetReader::ReadPiece(Wanted& file, WatchedWork& work) {
  const Result read =
      work.Run(listed_[file.place], [&](const ByteWatch& watch) { return Append(file, watch); });
  return read || (!work.IsCancelled() && Settle(file, read));
}

Result DiskSetReader::Append(Wanted& file, const ByteWatch& watch) const {
  const fs::path piece = PieceAt(file.place);
  std::ifstream source(piece, std::ios::binary);
  if (!source) return FailureAt(piece, "read", errno);
  if (!file.joined) file.joined = std::make_unique<FileReplacement>(file.target);
  std::string block(kDiskBlock, '\0');
  while (!source.eof()) {
    source.read(block.data(), std::ssize(block));
    const auto size = static_cast<std::size_t>(source.gcount());
    if (source.bad()) return FailureAt(piece, "read", EIO);
    if (!file.joined->Write({block.data(), size})) break;
    if (!watch(size)) return GivenUp();
  }
  std::error_code ignored;
  fs::last_write_time(file.joined->temporary(), fs::last_write_time(piece, ignored), ignored);
  return file.joined->Flush();
}

/// Ends the joining of a file, and tells the user of a failure. False after one.
bool DiskSetReader::Settle(Wanted& file, const Result& result) {
  file.joined.reset();
  file.outcome = result ? FileOutcome::kDone : FileOutcome::kFailed;
  if (!result) ShowAlert(str::kDiskNotRestored, Buttons::kOk, result.reason());
  return static_cast<bool>(result);
}

/// Asks for the next disk. One with the right number but none of the files that are still to come
/// is of another set.
bool DiskSetReader::ChangeDisk() {
  const auto date_of_cut_file = GetDate(PieceAt(ended_));
  ++disk_;
  while (PromptForRestoreDisk(folder_, disk_)) {
    if (FindEndOfDisk() <= ended_) {
      ShowAlert(str::kDiskIsAnother, Buttons::kOk, IntToString(disk_));
    } else if (!date_of_cut_file || MayJoin(PieceAt(ended_), *date_of_cut_file)) {
      return true;
    }
  }
  return false;
}

bool DiskSetReader::NeedsMore() const {
  return std::ranges::any_of(wanted_, [this](const Wanted& file) {
    return file.place >= ended_ && file.place < listed_.size();
  });
}

std::size_t DiskSetReader::FindEndOfDisk() const {
  std::size_t end = listed_.size();
  while (end > 0 && !IsRegularFile(PieceAt(end - 1))) --end;
  return end;
}

fs::path DiskSetReader::PieceAt(std::size_t place) const {
  return StoredPath(listed_[place], folder_);
}

}  // namespace quorvex
