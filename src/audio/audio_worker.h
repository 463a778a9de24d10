#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

namespace quorvex {

/// A thread that carries out commands in their order, and drops none. Between them it repeats
/// `step` at short intervals, for as long as that returns true.
class AudioWorker {
 public:
  AudioWorker(std::chrono::milliseconds interval, std::function<bool()> step);
  /// Carries out the commands that still wait.
  ~AudioWorker();

  void Send(std::function<void()> command);

 private:
  void Run();

  const std::chrono::milliseconds interval_;
  const std::function<bool()> step_;
  std::mutex mutex_;
  std::condition_variable wake_;
  std::deque<std::function<void()>> commands_;
  bool ends_ = false;
  std::thread thread_{[this] { Run(); }};
};

}  // namespace quorvex
