#pragma once

#include <deque>
#include <functional>
#include <memory>

namespace quorvex {

/// Work that must wait until a translation pass is over, because it may ask the user, run a command
/// or even end the session. The pump goes on under dialogs, so `Run` may be called while it runs:
/// the inner call does nothing. Work that is still waiting when the queue dies is dropped, also
/// when it dies by the hand of what it is just running.
class PassQueue {
 public:
  PassQueue() : work_(std::make_shared<Work>()) {}
  ~PassQueue() { work_->waiting.clear(); }
  PassQueue(const PassQueue&) = delete;
  PassQueue& operator=(const PassQueue&) = delete;

  void Add(std::function<void()> work) { work_->waiting.push_back(std::move(work)); }
  bool empty() const { return work_->waiting.empty(); }

  void Run() {
    const std::shared_ptr<Work> work = work_;
    if (work->running) return;
    const Running running(*work);
    while (!work->waiting.empty()) {
      const std::function<void()> next = std::move(work->waiting.front());
      work->waiting.pop_front();
      next();
    }
  }

 private:
  struct Work {
    std::deque<std::function<void()>> waiting;
    bool running = false;
  };
  struct Running {
    explicit Running(Work& of) : work(of) { work.running = true; }
    ~Running() { work.running = false; }
    Work& work;
  };

  std::shared_ptr<Work> work_;
};

}  // namespace quorvex
