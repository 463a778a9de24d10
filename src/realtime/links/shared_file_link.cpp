#include "realtime/links/shared_file_link.h"

#include <algorithm>
#include <cerrno>
#include <system_error>

#include <fcntl.h>
#include <unistd.h>

#include "core/files/paths.h"
#include "document/files/job_files.h"

namespace quorvex {

namespace {

/// Appends all of the bytes or nothing: on a full disk, what was begun is taken back.
std::error_code AppendWhole(const std::filesystem::path& path, std::string_view bytes,
                            bool& is_there) {
  const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0666);
  is_there = file >= 0;
  if (!is_there) return {errno, std::generic_category()};
  const ssize_t written = write(file, bytes.data(), bytes.size());
  int error = written < 0 ? errno : 0;
  if (written >= 0 && written < static_cast<ssize_t>(bytes.size())) {
    const off_t end = lseek(file, 0, SEEK_CUR);
    // What can't be taken back counts as written.
    if (ftruncate(file, end - written) == 0) error = ENOSPC;
  }
  if (close(file) != 0 && error == 0) error = errno;
  return {error, std::generic_category()};
}

}  // namespace

struct SharedFileLink::Job {
  std::string bytes;
  bool is_there = false;  ///< the file, though its disk may be full
  std::error_code error;
};

std::string SharedFileLink::receiver() const { return PathText(path_); }

void SharedFileLink::Pump(Time now) {
  if (writer_.IsBusy()) return;
  if (job_) {
    connected_ = job_->is_there;
    failure_ = job_->error ? job_->error.message() : "";
    if (!job_->error) {
      retry_.Succeeded();
    } else {
      retry_.Failed(now);
      undelivered_ += job_->bytes.size();
    }
    job_.reset();
  }
  is_due_ = retry_.IsDue(now);
  const bool something_to_do = !connected_ || !waiting_.empty();
  if (!something_to_do || !is_due_) return;
  job_ = std::make_shared<Job>();
  job_->bytes.swap(waiting_);
  writer_.Start(
      [job = job_, path = path_] { job->error = AppendWhole(path, job->bytes, job->is_there); });
}

/// What comes during a write waits in the output's own queue, and so does all text as long as the
/// disk is full.
bool SharedFileLink::TakesBytes() const { return connected_ && !job_ && is_due_; }

bool SharedFileLink::Send(std::string_view bytes) {
  if (!TakesBytes()) return false;
  waiting_ += bytes;
  return true;
}

std::size_t SharedFileLink::waiting() const {
  return waiting_.size() + undelivered_ + (job_ ? job_->bytes.size() : 0);
}

std::filesystem::path OutputFilePath(std::string_view address, std::string_view job_name,
                                     std::string_view file) {
  return StoredPath(GetFolderPart(address).append(file), StoredPath(GetFolderPart(job_name)));
}

std::filesystem::path SharedFilePath(std::string_view address, std::string_view job_name) {
  std::string name = GetFileBaseName(job_name);
  if (const auto end = name.find('_'); end != 0 && end != name.npos) name.resize(end);
  // Two cases often give their jobs one name, and neither's readers may get the other one's text.
  const std::string of_case = PathText(GetCaseOf(StoredPath(GetFolderPart(job_name))));
  if (!of_case.empty() && !GetFolderPart(address).empty()) name.insert(0, of_case + ' ');
  std::ranges::replace(name, '/', ' ');
  const std::string extension = GetFileExtension(address);
  if (!extension.empty()) name += '.' + extension;
  return OutputFilePath(address, job_name, name);
}

}  // namespace quorvex
