#include "realtime/links/background_task.h"

#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>

namespace quorvex {

struct BackgroundTask::Shared {
  std::mutex mutex;
  std::condition_variable changed;
  std::function<void()> task;  ///< waiting or running
  bool leaving = false;

  void Run() {
    std::unique_lock lock(mutex);
    for (;;) {
      changed.wait(lock, [this] { return task || leaving; });
      if (!task) return;
      lock.unlock();
      task();
      lock.lock();
      task = nullptr;
    }
  }
};

BackgroundTask::~BackgroundTask() {
  if (!shared_) return;
  std::lock_guard lock(shared_->mutex);
  shared_->leaving = true;
  shared_->changed.notify_one();
}

void BackgroundTask::Start(std::function<void()> task) {
  if (!shared_) {
    shared_ = std::make_shared<Shared>();
    std::thread([shared = shared_] { shared->Run(); }).detach();
  }
  std::lock_guard lock(shared_->mutex);
  shared_->task = std::move(task);
  shared_->changed.notify_one();
}

bool BackgroundTask::IsBusy() const {
  if (!shared_) return false;
  std::lock_guard lock(shared_->mutex);
  return shared_->task != nullptr;
}

}  // namespace quorvex
