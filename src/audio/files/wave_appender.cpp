#include "audio/files/wave_appender.h"

#include <algorithm>
#include <cerrno>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "audio/files/wave_head.h"
#include "core/files/deleted_file.h"
#include "core/files/files.h"
#include "core/files/paths.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;

std::string EmptyWaveFile(const WaveFormat& format) {
  const std::string described = format.ToBytes();
  const std::string form =
      "WAVEfmt " + NumberBytes(described.size(), 4) + described + "data" + NumberBytes(0, 4);
  return "RIFF" + NumberBytes(form.size(), 4) + form;
}

std::string SizeField(std::int64_t size) {
  return NumberBytes(std::min<std::int64_t>(size, UINT32_MAX), 4);
}

}  // namespace

WaveAppender::WaveAppender(fs::path path, const WaveFormat& format_of_new_file)
    : path_(std::move(path)), home_(path_), format_(format_of_new_file) {
  if (const auto head = ReadWaveHead(path_); head && head->format.IsPlain()) {
    format_ = head->format;
    start_ = head->start;
    length_ = written_ = head->length;
  }
}

WaveAppender::~WaveAppender() { Close(); }

void WaveAppender::Close() {
  if (flush_.valid()) flush_.wait();
  flush_ = {};
  if (file_ < 0) return;
  close(std::exchange(file_, -1));
  was_open_ = true;
}

void WaveAppender::Add(std::string bytes) {
  const std::int64_t size = std::ssize(bytes);
  length_ += size;
  if (bytes_waiting_ + size > kMostWaiting && !waiting_.empty()) {
    waiting_.back().silence += size;
  } else {
    bytes_waiting_ += size;
    waiting_.push_back({std::move(bytes)});
  }
}

void WaveAppender::AddSilence(std::int64_t ms) {
  if (ms <= 0) return;
  if (waiting_.empty()) waiting_.emplace_back();
  waiting_.back().silence += format_.BytesOf(ms);
  length_ += format_.BytesOf(ms);
}

Result WaveAppender::Write() {
  if (!BringBackDeleted() || !Open()) return Outcome(false);
  const Result sound = Outcome(WriteWaiting());
  const bool worked = WriteSizes(0) && FlushNowAndThen();
  const bool is_dead = !worked && errno != ENOSPC && errno != EDQUOT && errno != EFBIG;
  const Result head = Outcome(worked);
  // A disk that was unplugged and is back takes nothing from those who had the file open.
  if (is_dead) Close();
  return sound ? head : sound;
}

Result WaveAppender::Finish() {
  if (Result result = Write(); !result) return result;
  const int padding = static_cast<int>(written_ % 2);
  return Outcome(WriteAt(start_ + written_, std::string(padding, format_.SilenceByte())) &&
                 WriteSizes(padding) && fdatasync(file_) == 0);
}

bool WaveAppender::Open() {
  if (file_ >= 0) return true;
  const bool is_new = start_ == 0;
  if (is_new && !MakeRoom()) return false;
  file_ = open(path_.c_str(), O_WRONLY | O_CLOEXEC | (is_new ? O_CREAT : 0), 0666);
  if (file_ < 0) return false;
  const std::string head = is_new ? EmptyWaveFile(format_) : std::string();
  // A disk that knows no locks is no reason to lose the sound.
  bool is_ours = flock(file_, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
  if (is_ours && !is_new) is_ours = FindEnd();
  if (!is_ours) errno = EBUSY;
  // Behind the sound lie at most half a frame, or another program's remarks.
  if (is_ours && ftruncate(file_, start_ + written_) == 0 && WriteAt(0, head)) {
    if (is_new) start_ = std::ssize(head);
    return true;
  }
  const int error = errno;
  close(std::exchange(file_, -1));
  errno = error;
  return false;
}

/// Goes to the end of the recording. Silence takes the place of what an unplugged disk has lost.
/// False when the file is longer than it was: another disk has come in its place.
bool WaveAppender::FindEnd() {
  constexpr int kPadding = 1;
  const std::int64_t found = std::max<std::int64_t>(lseek(file_, 0, SEEK_END) - start_, 0);
  if (was_open_ && found > written_ + kPadding) return false;
  const std::int64_t whole = found - found % format_.block;
  if (whole < written_) {
    waiting_.push_front({.silence = written_ - whole});
    written_ = whole;
  }
  return true;
}

bool WaveAppender::BringBackDeleted() {
  if (file_ < 0) return true;
  const DeletedFile found = quorvex::BringBackDeleted(file_, home_, path_, put_aside_);
  if (found == DeletedFile::kWasDeleted) Close();
  return found != DeletedFile::kCantBeMade;
}

/// A file without sound may be overwritten.
bool WaveAppender::MakeRoom() {
  std::error_code error;
  const auto size = fs::file_size(path_, error);
  return error || size < EmptyWaveFile(format_).size() || PutAside(path_, put_aside_);
}

bool WaveAppender::WriteWaiting() {
  constexpr std::int64_t kSilenceAtOnce = 1 << 20;
  for (; !waiting_.empty(); waiting_.pop_front()) {
    Piece& piece = waiting_.front();
    const std::size_t done = Append(piece.bytes);
    piece.bytes.erase(0, done);
    bytes_waiting_ -= static_cast<std::int64_t>(done);
    if (!piece.bytes.empty()) return false;
    while (piece.silence > 0) {
      const std::string silence(std::min(piece.silence, kSilenceAtOnce), format_.SilenceByte());
      const std::size_t silent = Append(silence);
      piece.silence -= static_cast<std::int64_t>(silent);
      if (silent < silence.size()) return false;
    }
  }
  return true;
}

/// Returns how many bytes the disk has taken.
std::size_t WaveAppender::Append(std::string_view bytes) {
  std::size_t done = 0;
  while (done < bytes.size()) {
    const ssize_t count =
        pwrite(file_, bytes.data() + done, bytes.size() - done, start_ + written_);
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) break;
    done += count;
    written_ += count;
  }
  return done;
}

bool WaveAppender::WriteAt(std::int64_t at, std::string_view bytes) {
  errno = ENOSPC;  // a short write names no reason
  return bytes.empty() || pwrite(file_, bytes.data(), bytes.size(), at) == std::ssize(bytes);
}

/// Writes both sizes of the head. That of the whole file comes last, since readers believe the size
/// of the sound only when the other is right.
bool WaveAppender::WriteSizes(int padding) {
  return WriteAt(start_ - 4, SizeField(written_)) &&
         WriteAt(4, SizeField(start_ + written_ + padding - 8));
}

/// Has the disk write its cache now and then. That goes on beside the recording, since a busy disk
/// can take seconds for it.
bool WaveAppender::FlushNowAndThen() {
  const auto now = std::chrono::steady_clock::now();
  if (now < next_flush_) return true;
  if (flush_.valid() && flush_.wait_for(0s) != std::future_status::ready) return true;
  const int error = flush_.valid() ? flush_.get() : 0;
  next_flush_ = now + 1s;
  flush_ = std::async(std::launch::async, [file = file_] { return fdatasync(file) ? errno : 0; });
  errno = error;
  return error == 0;
}

Result WaveAppender::Outcome(bool worked) const {
  return worked ? Result::Ok() : FailureAt(path_, "written", errno);
}

}  // namespace quorvex
