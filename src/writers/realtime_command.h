#pragma once

#include <chrono>
#include <optional>

#include "core/time/clock.h"

namespace quorvex {

/// The user's command for realtime, as long as it runs. Files and windows are opened before the
/// writer, and a hurried reporter writes already. On the engine's thread.
class RealtimeCommand {
 public:
  using Time = std::chrono::steady_clock::time_point;

  explicit RealtimeCommand(std::chrono::milliseconds ago = {}) {
    given_at_ = Clock::Get().Steady() - ago;
  }
  ~RealtimeCommand() { given_at_.reset(); }
  RealtimeCommand(const RealtimeCommand&) = delete;
  RealtimeCommand& operator=(const RealtimeCommand&) = delete;

  /// When the user gave the command. For a writer that nobody has commanded, it is now.
  static Time GivenAt() { return given_at_.value_or(Clock::Get().Steady()); }

 private:
  inline static std::optional<Time> given_at_;
};

}  // namespace quorvex
