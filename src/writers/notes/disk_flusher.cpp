#include "writers/notes/disk_flusher.h"

#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

#include "core/log.h"

namespace quorvex {

struct DiskFlusher::State {
  explicit State(int file) : descriptor(fcntl(file, F_DUPFD_CLOEXEC, 0)) {}
  ~State() { close(descriptor); }

  void Run() {
    std::unique_lock lock(mutex);
    while (!closing) {
      changed.wait(lock, [this] { return dirty || closing; });
      changed.wait_for(lock, std::chrono::milliseconds(500), [this] { return closing; });
      if (!std::exchange(dirty, false)) continue;
      lock.unlock();
      const bool done = fdatasync(descriptor) == 0 || errno == EINVAL;  // not a disk
      lock.lock();
      if (!done) failed = true;
    }
  }

  const int descriptor;
  std::mutex mutex;
  std::condition_variable changed;
  bool dirty = false;
  bool closing = false;
  bool failed = false;
};

DiskFlusher::DiskFlusher(int descriptor) : state_(std::make_shared<State>(descriptor)) {
  std::thread([state = state_] { state->Run(); }).detach();
}

DiskFlusher::~DiskFlusher() {
  std::lock_guard lock(state_->mutex);
  state_->closing = true;
  state_->changed.notify_one();
}

void DiskFlusher::FlushSoon() {
  std::lock_guard lock(state_->mutex);
  if (std::exchange(state_->dirty, true)) return;
  state_->changed.notify_one();
}

bool DiskFlusher::TakeFailure() {
  std::lock_guard lock(state_->mutex);
  return std::exchange(state_->failed, false);
}

}  // namespace quorvex
