#pragma once

#include <functional>
#include <future>
#include <thread>
#include <utility>

namespace quorvex {

/// One piece of work on a thread of its own. Its outcome is taken on the engine's thread.
template <typename Outcome>
class Background {
 public:
  Background() = default;
  ~Background() {
    if (thread_.joinable()) thread_.join();
  }
  Background(const Background&) = delete;
  Background& operator=(const Background&) = delete;

  /// Starts the work. `when_done` is called on the other thread as soon as the outcome can be
  /// taken.
  void Start(std::function<Outcome()> work, std::function<void()> when_done) {
    std::packaged_task<Outcome()> task(std::move(work));
    outcome_ = task.get_future();
    thread_ = std::thread([task = std::move(task), when_done = std::move(when_done)]() mutable {
      task();
      when_done();
    });
  }
  /// Whether the work is still running, or its outcome hasn't been taken yet.
  bool IsBusy() const { return outcome_.valid(); }
  bool IsDone() const {
    return IsBusy() && outcome_.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
  }
  /// Waits for the outcome and returns it. If the work has thrown an exception, it is thrown here.
  Outcome Take() {
    outcome_.wait();
    thread_.join();
    return outcome_.get();
  }

 private:
  std::future<Outcome> outcome_;
  std::thread thread_;
};

}  // namespace quorvex
