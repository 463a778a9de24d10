#pragma once

#include <QApplication>
#include <QInputEvent>
#include <chrono>
#include <cstdint>

namespace quorvex {

/// Tells how long ago the user has given the present command. While the program is busy, keys and
/// clicks arrive late.
class LastInput final : public QObject {
 public:
  using Clock = std::chrono::steady_clock;

  LastInput() { qApp->installEventFilter(this); }

  std::chrono::milliseconds Ago() const {
    constexpr std::chrono::seconds kSameCommand{2};
    const auto since_arrival = Clock::now() - arrived_;
    if (since_arrival > kSameCommand) return {};
    return delay_ + std::chrono::duration_cast<std::chrono::milliseconds>(since_arrival);
  }

 private:
  bool eventFilter(QObject* /*receiver*/, QEvent* event) override {
    const bool gives_command =
        event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonRelease;
    if (gives_command && event->spontaneous()) {
      arrived_ = Clock::now();
      delay_ = FindDelay(static_cast<QInputEvent*>(event)->timestamp());
    }
    return false;
  }

  /// The time between the event and its arrival. Display servers usually stamp events by the steady
  /// clock. If the stamp doesn't fit that clock, the delay is unknown and taken as 0.
  std::chrono::milliseconds FindDelay(std::uint64_t stamp) const {
    constexpr std::uint32_t kLongest = 10'000;
    const auto now =
        std::chrono::duration_cast<std::chrono::milliseconds>(arrived_.time_since_epoch()).count();
    const auto delay = static_cast<std::uint32_t>(now) - static_cast<std::uint32_t>(stamp);
    return std::chrono::milliseconds(stamp != 0 && delay < kLongest ? delay : 0);
  }

  Clock::time_point arrived_;
  std::chrono::milliseconds delay_{};
};

}  // namespace quorvex
