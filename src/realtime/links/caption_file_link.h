#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "realtime/links/background_task.h"
#include "realtime/links/output_link.h"
#include "writers/links/retry_timer.h"

namespace quorvex {

/// A file that is replaced whole whenever its text changes, so that nobody ever reads half of it.
class CaptionFileLink : public OutputLink {
 public:
  explicit CaptionFileLink(std::filesystem::path path) : path_(std::move(path)) {}

  /// What the file shall hold from now on. Only the newest text counts.
  void Show(std::string text) { to_write_ = std::move(text); }

  std::string receiver() const override;
  void Pump(Time now) override;
  State state() const override { return failed_ ? State::kConnecting : State::kConnected; }
  std::string DescribeFailure() const override {
    return failed_ ? "The file can't be written" : "";
  }
  bool Send(std::string_view) override { return true; }
  std::size_t waiting() const override { return to_write_ || job_ ? 1 : 0; }

 private:
  struct Job;

  std::filesystem::path path_;
  std::optional<std::string> to_write_;
  std::shared_ptr<Job> job_;  ///< being written
  BackgroundTask writer_;
  RetryTimer retry_;
  bool failed_ = false;
};

}  // namespace quorvex
