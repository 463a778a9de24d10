#include "core/log.h"

#include <algorithm>
#include <mutex>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"

namespace quorvex {
namespace {

constexpr off_t kCutAbove = 4 << 20;
/// The limit while the program runs: others in a shared session can cause as many lines as they
/// like.
constexpr off_t kCutWhileOpenAbove = 16 << 20;
constexpr std::size_t kKept = 2 << 20;

std::mutex log_mutex;
int log_file = -1;

/// The index at which the last `count` characters of the text begin; a line end (CR LF) counts as
/// one.
std::size_t StartOfLast(std::string_view text, std::size_t count) {
  std::size_t at = text.size();
  for (; at > 0 && count > 0; --count) at -= text.substr(0, at).ends_with("\r\n") ? 2 : 1;
  return at;
}

/// Cuts the log to its last part. The file isn't replaced, since another running copy of the
/// program may be writing to it.
void CutLog(int file, off_t size) {
  std::string text(size, '\0');
  if (pread(file, text.data(), text.size(), 0) != size) return;
  text.erase(0, StartOfLast(text, kKept));
  if (ftruncate(file, 0) == 0) (void)!write(file, text.data(), text.size());
}

std::string OneLine(std::string_view line) {
  std::string text = TrimBlanks(line);
  std::ranges::replace_if(
      text, [](char c) { return static_cast<unsigned char>(c) < 32; }, ' ');
  return text;
}

}  // namespace

void OpenLog(const std::filesystem::path& path) {
  CloseLog();
  const int file = open(path.c_str(), O_RDWR | O_APPEND | O_CREAT | O_CLOEXEC, 0600);
  if (file < 0) return;
  struct stat status;
  if (fstat(file, &status) == 0 && status.st_size > kCutAbove) CutLog(file, status.st_size);
  std::lock_guard lock(log_mutex);
  log_file = file;
}

void CloseLog() {
  std::lock_guard lock(log_mutex);
  if (log_file >= 0) close(log_file);
  log_file = -1;
}

void WriteLog(std::string_view line) {
  const std::time_t now = GetUnixTime();
  std::string text = FormatDateTimeText("%y-%m-%d %H:%M:%S ", LocalTime(now)) + OneLine(line);
  std::lock_guard lock(log_mutex);
  const bool to_file = log_file >= 0;
  text += to_file ? "\r\n" : "\n";
  // The line is written in one piece, so that lines of several threads and programs don't mix.
  (void)!write(to_file ? log_file : STDERR_FILENO, text.data(), text.size());
  if (!to_file) return;
  const off_t size = lseek(log_file, 0, SEEK_CUR);
  if (size > kCutWhileOpenAbove) CutLog(log_file, size);
}

}  // namespace quorvex
