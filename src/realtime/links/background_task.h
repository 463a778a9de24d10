#pragma once

#include <functional>
#include <memory>

namespace quorvex {

/// Runs one task at a time on a thread of its own. For work that may hang for long, as that on
/// files of a network share does. Nobody ever waits for the thread, so a task must own what it
/// uses.
class BackgroundTask {
 public:
  BackgroundTask() = default;
  ~BackgroundTask();
  BackgroundTask(const BackgroundTask&) = delete;
  BackgroundTask& operator=(const BackgroundTask&) = delete;

  /// To be called only when the last task is over.
  void Start(std::function<void()> task);
  bool IsBusy() const;

 private:
  struct Shared;

  std::shared_ptr<Shared> shared_;  ///< with the thread, once there has been a task
};

}  // namespace quorvex
