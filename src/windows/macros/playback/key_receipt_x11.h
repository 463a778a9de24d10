#pragma once

#include <QSocketNotifier>
#include <chrono>
#include <optional>

struct _XDisplay;

namespace quorvex {

/// Finds out what a program has read of the keys that were sent to it. Nearly every program answers
/// pings, and it gets keys and pings in the order in which they were sent.
class KeyReceipt {
 public:
  using Clock = std::chrono::steady_clock;
  using WindowId = unsigned long;

  /// Reads all events of this connection.
  explicit KeyReceipt(_XDisplay* display);

  /// The window to ask about keys for this one, 0 if its program doesn't answer pings.
  WindowId GetWitness(WindowId window);

  /// Asks whether what was sent to the window until now has been read.
  void Ask(WindowId witness);

  struct Question {
    WindowId witness = 0;
    Clock::time_point asked;
    bool is_answered = false;
  };
  /// The last question.
  const Question& Look();

 private:
  void Listen(bool on);

  _XDisplay* const display_;
  const WindowId root_;
  const unsigned long protocols_;
  const unsigned long ping_;
  Question question_;
  long number_ = 0;
  /// Others' windows are heard of as well while an answer is awaited, so nothing may pile up.
  QSocketNotifier events_;
};

}  // namespace quorvex
