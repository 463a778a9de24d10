#include "core/post.h"

namespace quorvex {

Post& Post::Get() {
  static Post post;
  return post;
}

void Post::Send(Task task) {
  std::function<void()> wake;
  {
    std::lock_guard lock(mutex_);
    waiting_.push_back(std::move(task));
    if (waiting_.size() == 1) wake = on_waiting_;
  }
  if (wake) wake();
}

int Post::Run() {
  // Wakes the event loop again for tasks that are left, even if one has thrown an exception.
  struct Leftovers {
    Post& post;
    ~Leftovers() { post.WakeIfWaiting(); }
  } leftovers{*this};

  std::unique_lock lock(mutex_);
  const std::uint64_t end = taken_ + waiting_.size();
  int ran = 0;
  // The tasks are taken out one at a time. One may show a dialog, whose event loop calls Run again,
  // and that call has to go on with the next task.
  while (taken_ < end) {
    const Task task = std::move(waiting_.front());
    waiting_.pop_front();
    ++taken_;
    lock.unlock();
    task();
    ++ran;
    lock.lock();
  }
  lock.unlock();
  return ran;
}

void Post::SetOnWaiting(std::function<void()> on_waiting) {
  {
    std::lock_guard lock(mutex_);
    on_waiting_ = std::move(on_waiting);
  }
  WakeIfWaiting();
}

void Post::WakeIfWaiting() {
  std::function<void()> wake;
  {
    std::lock_guard lock(mutex_);
    if (!waiting_.empty()) wake = on_waiting_;
  }
  if (wake) wake();
}

}  // namespace quorvex
