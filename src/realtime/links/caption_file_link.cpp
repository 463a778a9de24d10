#include "realtime/links/caption_file_link.h"

#include <fstream>
#include <system_error>

#include "core/files/paths.h"

namespace quorvex {

namespace {

/// Replaces a file without waiting for the disk: after a crash nobody needs the last lines of
/// captions.
bool ReplaceWhole(const std::filesystem::path& path, const std::string& text) {
  std::filesystem::path temporary = path;
  temporary += ".tmp";
  std::error_code error;
  std::filesystem::remove(temporary, error);  // may be read-only
  std::ofstream file(temporary, std::ios::binary);
  file << text;
  file.close();
  if (!file) return false;
  std::filesystem::rename(temporary, path, error);
  return !error;
}

}  // namespace

struct CaptionFileLink::Job {
  std::string text;
  bool written = false;
};

std::string CaptionFileLink::receiver() const { return PathText(path_); }

void CaptionFileLink::Pump(Time now) {
  if (writer_.IsBusy()) return;
  if (job_) {
    failed_ = !job_->written;
    if (failed_) {
      retry_.Failed(now);
      if (!to_write_) to_write_ = std::move(job_->text);
    } else {
      retry_.Succeeded();
    }
    job_.reset();
  }
  if (!to_write_ || !retry_.IsDue(now)) return;
  job_ = std::make_shared<Job>();
  job_->text = *std::exchange(to_write_, std::nullopt);
  writer_.Start([job = job_, path = path_] { job->written = ReplaceWhole(path, job->text); });
}

}  // namespace quorvex
