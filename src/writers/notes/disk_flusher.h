#pragma once

#include <memory>

namespace quorvex {

/// Brings what is written to a file onto the disk itself within a second, so that a power failure
/// costs no more than that. Nobody waits for it.
class DiskFlusher {
 public:
  /// The file stays the caller's.
  explicit DiskFlusher(int descriptor);
  /// What was written last is still brought to the disk afterwards.
  ~DiskFlusher();
  DiskFlusher(const DiskFlusher&) = delete;
  DiskFlusher& operator=(const DiskFlusher&) = delete;

  void FlushSoon();
  /// Whether the disk has refused what the system had taken, once for each time.
  bool TakeFailure();

 private:
  struct State;

  std::shared_ptr<State> state_;
};

}  // namespace quorvex
