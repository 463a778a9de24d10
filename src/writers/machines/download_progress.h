#pragma once

#include <cstdint>
#include <memory>

namespace quorvex {

/// The wait window of a download, for the reader thread: the window itself lives on the engine's
/// thread, and no call here waits for it. It goes with this object.
class DownloadProgress {
 public:
  DownloadProgress();
  ~DownloadProgress();
  DownloadProgress(const DownloadProgress&) = delete;
  DownloadProgress& operator=(const DownloadProgress&) = delete;

  /// `total` is 0 when nobody knows how much will come.
  void Show(std::int64_t position, std::int64_t total);
  /// Lets the window answer the user while nothing moves.
  void KeepAlive();
  bool IsCancelled() const;

 private:
  struct Window;
  std::shared_ptr<Window> window_;
};

}  // namespace quorvex
