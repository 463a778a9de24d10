#pragma once

#include <chrono>
#include <cstdint>

namespace quorvex {

/// Tells when a transcript's file should hold all that the transcript holds. Other programs copy,
/// pack and mail the file alone: they know nothing of the change log.
///
/// While the user works with us, that is when the text has rested for a minute. When he turns to
/// another program it is at once, and then after each short rest, or each minute if people go on
/// speaking.
class QuietMoment {
 public:
  using Steady = std::chrono::steady_clock::time_point;

  explicit QuietMoment(Steady now) : changed_(now), saved_at_(now) {}

  /// To be asked regularly, with the document's revision.
  bool HasCome(std::uint64_t revision, bool user_is_elsewhere, Steady now);
  /// To be called when a save of this revision has begun. One that fails isn't tried again before
  /// the next change.
  void Pass(std::uint64_t revision, Steady now);

 private:
  std::uint64_t revision_ = 0;
  std::uint64_t saved_revision_ = 0;
  Steady changed_;
  Steady saved_at_;
  bool user_is_elsewhere_ = false;
};

}  // namespace quorvex
