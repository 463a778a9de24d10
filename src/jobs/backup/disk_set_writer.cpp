#include "jobs/backup/disk_set_writer.h"

#include <algorithm>
#include <cerrno>
#include <fstream>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "jobs/backup/disk_set.h"
#include "jobs/files/file_steps.h"
#include "jobs/files/watched_work.h"
#include "string_ids/backup.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

bool Succeeded(const Result& result) {
  ShowExceptionMessage("", result);
  return static_cast<bool>(result);
}

}  // namespace

std::uint64_t GetFreeSpace(const fs::path& folder) {
  std::error_code error;
  const fs::space_info space = fs::space(folder, error);
  return error ? 0 : space.available;
}

DiskSetWriter::DiskSetWriter(std::vector<fs::path> files, fs::path folder, FreeSpace free_space)
    : files_(std::move(files)),
      folder_(std::move(folder)),
      free_space_(std::move(free_space)),
      report_{std::vector(files_.size(), FileOutcome::kNotReached)} {}

FileReport DiskSetWriter::Write() {
  if (!BeginSet()) return report_;
  std::uint64_t bytes = 0;
  for (const fs::path& file : files_) bytes += GetFileSize(file);
  WatchedWork work(cmd::kBackup, str::kWriting, bytes);
  FileOutcome* last = nullptr;
  for (std::size_t i = 0; i < files_.size(); ++i) {
    if (report_.outcomes[i] == FileOutcome::kSkipped) continue;
    last = &report_.outcomes[i];
    *last = WriteFile(files_[i], work);
    if (*last == FileOutcome::kDone) continue;
    BreakOff();
    return report_;
  }
  // Without the set's end nobody can know that its last file is whole.
  if (!EndSet() && last) *last = FileOutcome::kFailed;
  return report_;
}

// --- Disks

bool DiskSetWriter::BeginSet() {
  if (!PromptForBackupDisk()) return false;
  std::vector<fs::path> listed;
  for (std::size_t i = 0; i < files_.size(); ++i) {
    if (report_.outcomes[i] != FileOutcome::kSkipped) listed.push_back(files_[i]);
  }
  if (WriteDiskList(folder_, listed)) return true;
  // Without it a piece would be restored as if it were the whole file.
  ShowAlert(str::kFileDidNotOpen, Buttons::kOk, PathText(GetMarkerPath(folder_, 1).filename()));
  return false;
}

bool DiskSetWriter::EndSet() {
  if (disk_ == 1) old_files_.push_back(GetMarkerPath(folder_, 1));
  return Succeeded(RemoveOldFiles()) &&
         (disk_ == 1 || Succeeded(WriteMarker(folder_, disk_, true)));
}

/// Cleans up after a set that was broken off. What an earlier backup has left on the only disk
/// stays whole, and is all that there is of these files. On a later disk it would be joined to
/// their pieces.
void DiskSetWriter::BreakOff() {
  if (disk_ > 1) (void)RemoveOldFiles();
}

bool DiskSetWriter::PromptForBackupDisk() {
  ++disk_;
  while (AskForDisk(str::kInsertBlankMedium, disk_, folder_)) {
    RemoveAbandonedCopies(folder_);
    if (!IsDiskUsable()) continue;
    if (!MayOverwriteOldFiles()) {
      if (disk_ == 1) break;
      continue;
    }
    for (const int marker : FindMarkers(folder_)) {
      if (marker != disk_) DeleteFileForced(GetMarkerPath(folder_, marker));
    }
    if (disk_ == 1 || Succeeded(WriteMarker(folder_, disk_, false))) return true;
  }
  old_files_.clear();
  return false;
}

bool DiskSetWriter::IsDiskUsable() const {
  const std::vector<int> markers = FindMarkers(folder_);
  const bool is_earlier = !markers.empty() && markers.front() < disk_;
  if (!is_earlier && HasRoom()) return true;
  ShowAlert(is_earlier ? str::kDiskIsOfThisSet : str::kDiskHasNoRoom);
  return false;
}

/// Asks before files of an earlier backup are overwritten. One that the user keeps on the first
/// disk is left out of the set. Later it is in the list already, and only another disk will do.
bool DiskSetWriter::MayOverwriteOldFiles() {
  old_files_.clear();
  for (std::size_t i = 0; i < files_.size(); ++i) {
    const fs::path target = TargetOf(files_[i]);
    if (report_.outcomes[i] == FileOutcome::kSkipped || !PathExists(target)) continue;
    const Overwriting way =
        PrepareTarget(target, FileVersion::Of(files_[i]), {.renews_backup = true});
    if (way == Overwriting::kGoOn) {
      old_files_.push_back(target);
    } else if (way == Overwriting::kSkip && disk_ == 1) {
      report_.outcomes[i] = FileOutcome::kSkipped;
    } else {
      return false;
    }
  }
  return true;
}

Result DiskSetWriter::RemoveOldFiles() {
  for (; !old_files_.empty(); old_files_.pop_back()) {
    const fs::path& file = old_files_.back();
    if (PathExists(file) && !DeleteFileForced(file)) return FailureAt(file, "deleted", errno);
  }
  return Result::Ok();
}

// --- Files

FileOutcome DiskSetWriter::WriteFile(const fs::path& file, WatchedWork& work) {
  std::ifstream source(file, std::ios::binary);
  if (!source) {
    ShowExceptionMessage("", FailureAt(file, "read", errno));
    return FileOutcome::kFailed;
  }
  for (;;) {
    const Result written = work.Run(PathText(file.filename()), [&](const ByteWatch& watch) {
      return WritePiece(file, source, watch);
    });
    if (!written && work.IsCancelled()) return FileOutcome::kNotReached;
    if (!Succeeded(written)) return FileOutcome::kFailed;
    if (source.eof()) return FileOutcome::kDone;
    if (!Succeeded(RemoveOldFiles())) return FileOutcome::kFailed;
    if (!PromptForBackupDisk()) return FileOutcome::kNotReached;
  }
}

/// Writes the file up to its end, or as many blocks as the disk has room for.
Result DiskSetWriter::WritePiece(const fs::path& file, std::istream& source,
                                 const ByteWatch& watch) {
  if (!HasRoom()) return Result::Ok();
  const fs::path target = TargetOf(file);
  FileReplacement piece(target);
  std::string block(kDiskBlock, '\0');
  do {
    source.read(block.data(), std::ssize(block));
    const auto size = static_cast<std::size_t>(source.gcount());
    if (source.bad()) return FailureAt(file, "read", EIO);
    if (!piece.Write({block.data(), size})) break;
    if (!watch(size)) return GivenUp();
  } while (!source.eof() && HasRoom());
  std::error_code ignored;
  fs::last_write_time(piece.temporary(), fs::last_write_time(file, ignored), ignored);
  Result committed = piece.Commit();
  if (committed) std::erase(old_files_, target);
  return committed;
}

fs::path DiskSetWriter::TargetOf(const fs::path& file) const {
  return StoredPath(PathText(file.filename()), folder_);
}

bool DiskSetWriter::HasRoom() const { return free_space_(folder_) >= kDiskBlock; }

}  // namespace quorvex
