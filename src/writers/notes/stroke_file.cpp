#include "writers/notes/stroke_file.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <string_view>
#include <system_error>
#include <utility>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "core/files/deleted_file.h"
#include "core/files/disk_room.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/time/clock.h"

namespace quorvex {
namespace {

constexpr std::string_view kMark = StrokeFile::kMark;
constexpr std::size_t kRecordSize = sizeof(StrokeRecord);
constexpr std::size_t kFramesAt = 11;
static_assert(kMark.size() == kRecordSize);

Result Failure(int error) { return Result::Failure(std::generic_category().message(error)); }

off_t PlaceOf(int index) { return static_cast<off_t>(kMark.size() + kRecordSize * index); }

/// Writes all bytes or as many as there is room for.
std::size_t WriteAt(int descriptor, const void* bytes, std::size_t size, off_t place) {
  std::size_t done = 0;
  while (done < size) {
    const ssize_t written =
        pwrite(descriptor, static_cast<const char*>(bytes) + done, size - done, place + done);
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) break;
    done += written;
  }
  return done;
}

bool WriteMark(int descriptor) {
  errno = ENOSPC;
  return WriteAt(descriptor, kMark.data(), kMark.size(), 0) == kMark.size();
}

}  // namespace

StrokeRecord ToStrokeRecord(const TimedStroke& stroke) {
  StrokeRecord record;
  std::memcpy(record.data(), &stroke, kRecordSize);
  record[kFramesAt] = HundredthsToFrames(stroke.time.hundredths);
  return record;
}

TimedStroke FromStrokeRecord(const StrokeRecord& record) {
  TimedStroke stroke;
  std::memcpy(&stroke, record.data(), kRecordSize);
  stroke.stroke.flags &=
      kWroteNoText | kRulesApplied | kBeginsSitting | kPauseFollows | kReadIn | kChosenMode;
  stroke.time.hundredths = FramesToHundredths(record[kFramesAt]);
  return stroke;
}

StrokeFile::~StrokeFile() {
  const bool has_written = flusher_.has_value();
  flusher_.reset();
  // Gives back the room reserved behind its end, wherever another program may have moved that.
  struct stat status {};
  if (has_written && fstat(descriptor_, &status) == 0) {
    static_cast<void>(!ftruncate(descriptor_, status.st_size));
  }
  if (descriptor_ >= 0) close(descriptor_);
}

bool StrokeFile::IsNotes(std::string_view content) { return content.starts_with(kMark); }

Result StrokeFile::Open(const std::filesystem::path& path, bool& is_notes) {
  is_notes = true;
  path_ = path;
  home_.Settle(path);
  is_read_only_ = IsReadOnly(path);
  const int access = is_read_only_ ? O_RDONLY : O_RDWR | O_CREAT;
  descriptor_ = open(path.c_str(), access | O_CLOEXEC, 0644);
  if (descriptor_ < 0) return FailureAt(path, "opened", errno);
  lock_ = FileLock::TryLock(path);
  if (lock_.IsBusy()) {
    return Result::Failure(PathText(path) + " is open already, here or in another program.");
  }
  if (!lock_ && !is_read_only_) return FailureAt(path, "opened", lock_.error());

  char mark[kMark.size()];
  const ssize_t size = pread(descriptor_, mark, sizeof mark, 0);
  if (size < 0) return FailureAt(path, "read", errno);
  if (size == 0) {
    // On a full disk, strokes wait in memory until there is room again. The mark comes with them.
    if (!WriteMark(descriptor_)) static_cast<void>(!ftruncate(descriptor_, 0));
    return Result::Ok();
  }
  is_notes = IsNotes(std::string_view(mark, size));
  if (!is_notes) return Result::Failure("This is no file of steno notes.");
  struct stat file {};
  if (fstat(descriptor_, &file) != 0) return FailureAt(path, "read", errno);
  count_ = static_cast<int>((file.st_size - PlaceOf(0)) / kRecordSize);
  return Result::Ok();
}

bool StrokeFile::Read(int index, StrokeRecord& record) const {
  if (index < 0) return false;
  StrokeRecord read;
  if (pread(descriptor_, read.data(), kRecordSize, PlaceOf(index)) != ssize_t{kRecordSize}) {
    return false;
  }
  record = read;
  return true;
}

std::size_t StrokeFile::Read(int first, std::span<StrokeRecord> records) const {
  const ssize_t size = pread(descriptor_, records.data(), records.size_bytes(), PlaceOf(first));
  return size < 0 ? 0 : size / kRecordSize;
}

std::size_t StrokeFile::Write(int index, std::span<const StrokeRecord> records, Result& failure) {
  failure = Result::Ok();
  if (flusher_ && flusher_->TakeFailure()) {
    failure = Result::Failure("The disk has not taken what was written last.");
    OpenAgain();
    return 0;
  }
  // Without any, the file keeps the time of its last stroke.
  if (records.empty()) return 0;
  if (IsProtected()) {
    failure = Result::Failure("it is write-protected");
    return 0;
  }
  if (!IsInPlace()) {
    failure = Failure(errno);
    return 0;
  }
  if (count_ == 0 && !WriteMark(descriptor_)) {
    failure = Failure(errno);
    return 0;
  }
  errno = ENOSPC;  // a write of no bytes says nothing
  const std::size_t done =
      WriteAt(descriptor_, records.data(), records.size_bytes(), PlaceOf(index)) / kRecordSize;
  count_ = std::max(count_, index + static_cast<int>(done));
  if (done < records.size()) {
    failure = Failure(errno);
    if (errno != ENOSPC && errno != EDQUOT) OpenAgain();
  }
  // Nobody hears of a full disk while people speak, and a machine that keeps nothing can't repeat
  // what was in memory only when the program died.
  ReserveRoom(descriptor_, PlaceOf(count_));
  if (!flusher_) flusher_.emplace(descriptor_);
  flusher_->FlushSoon();
  return done;
}

/// Whether the file may only be read, as it was when it was opened.
bool StrokeFile::IsProtected() {
  if (!is_read_only_ || IsReadOnly(path_)) return is_read_only_;
  if (!lock_) lock_ = FileLock::TryLock(path_);
  const int descriptor = lock_ ? open(path_.c_str(), O_RDWR | O_CLOEXEC) : -1;
  if (descriptor < 0) return true;
  GoOnWith(descriptor);
  is_read_only_ = false;
  return false;
}

/// Whether the file still has its name. One that somebody has deleted or replaced comes back, as
/// when the folder is synchronised with an older copy. False, with errno, when it can't.
bool StrokeFile::IsInPlace() {
  std::filesystem::path other;
  const DeletedFile found = BringBackDeleted(descriptor_, home_, path_, other);
  if (found != DeletedFile::kWasDeleted) return found == DeletedFile::kIsThere;
  WriteLog(PathText(path_) + " was deleted or replaced, and is written again." +
           (other.empty() ? "" : " What stood there is now " + PathText(other) + '.'));
  const int descriptor = open(path_.c_str(), O_RDWR | O_CLOEXEC);
  if (descriptor < 0) return false;
  GoOnWith(descriptor);
  return true;
}

/// A disk that was unplugged and is back takes nothing from those who had the file open.
void StrokeFile::OpenAgain() {
  const int descriptor = open(path_.c_str(), O_RDWR | O_CLOEXEC);
  std::array<char, kMark.size()> mark{};
  struct stat file {};
  const bool is_ours = descriptor >= 0 && pread(descriptor, mark.data(), mark.size(), 0) > 0 &&
                       IsNotes({mark.data(), mark.size()}) && fstat(descriptor, &file) == 0 &&
                       file.st_size <= PlaceOf(count_);
  if (!is_ours) {
    if (descriptor >= 0) close(descriptor);
    return;
  }
  // What only the lost disk's cache still has follows the strokes that have reached the disk.
  const int there = static_cast<int>((file.st_size - PlaceOf(0)) / kRecordSize);
  std::vector<StrokeRecord> missed(count_ - there);
  missed.resize(Read(there, missed));
  WriteAt(descriptor, missed.data(), missed.size() * kRecordSize, PlaceOf(there));
  count_ = there + static_cast<int>(missed.size());
  GoOnWith(descriptor);
}

void StrokeFile::GoOnWith(int descriptor) {
  flusher_.reset();
  close(std::exchange(descriptor_, descriptor));
}

bool StrokeFile::Truncate(int count) {
  if (count < 0 || count > count_ || ftruncate(descriptor_, PlaceOf(count)) != 0) return false;
  count_ = count;
  return true;
}

}  // namespace quorvex
