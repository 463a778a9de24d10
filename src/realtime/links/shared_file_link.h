#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <utility>

#include "realtime/links/background_task.h"
#include "realtime/links/output_link.h"
#include "writers/links/retry_timer.h"

namespace quorvex {

/// A file, often on a network share, that viewers read while it grows. What is sent at once appears
/// in it at once. A share that hangs holds up nobody.
class SharedFileLink : public OutputLink {
 public:
  explicit SharedFileLink(std::filesystem::path path) : path_(std::move(path)) {}

  const std::filesystem::path& path() const { return path_; }

  std::string receiver() const override;
  void Pump(Time now) override;
  State state() const override { return connected_ ? State::kConnected : State::kConnecting; }
  std::string DescribeFailure() const override { return failure_; }
  bool TakesBytes() const override;
  bool Send(std::string_view bytes) override;
  std::size_t waiting() const override;
  std::size_t TakeUndelivered() override { return std::exchange(undelivered_, 0); }

 private:
  struct Job;

  std::filesystem::path path_;
  BackgroundTask writer_;
  RetryTimer retry_;
  bool connected_ = false;
  bool is_due_ = true;  ///< what has failed may be tried again
  std::string failure_;
  std::shared_ptr<Job> job_;  ///< being written
  std::string waiting_;
  std::size_t undelivered_ = 0;
};

/// A file in the folder of an output's address; beside the job when the address names no folder.
std::filesystem::path OutputFilePath(std::string_view address, std::string_view job_name,
                                     std::string_view file);

/// The file for a job: the name of the job up to its first "_", in the folder and with the
/// extension of the output's address. That of a case begins with the name of the case.
std::filesystem::path SharedFilePath(std::string_view address, std::string_view job_name);

}  // namespace quorvex
