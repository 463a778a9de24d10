#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <mutex>

namespace quorvex {

/// Brings results of other threads to the engine's thread. The windows connect `on_waiting` to
/// their event loop; tests call Run by hand.
class Post {
 public:
  using Task = std::function<void()>;

  static Post& Get();

  /// Hands in a task. May be called from any thread.
  void Send(Task task);
  /// Runs the waiting tasks in their order, on the engine's thread; those sent meanwhile wait for
  /// the next call. Returns how many ran.
  int Run();
  /// Sets what is called when tasks wait and nobody has been told yet: on the sender's thread, or
  /// at the end of Run when tasks came in meanwhile. It may only note that Run is due, not call it.
  void SetOnWaiting(std::function<void()> on_waiting);

 private:
  void WakeIfWaiting();

  std::mutex mutex_;
  std::deque<Task> waiting_;
  std::uint64_t taken_ = 0;
  std::function<void()> on_waiting_;
};

}  // namespace quorvex
