#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

#include "core/steno/steno.h"
#include "document/model/paragraph_content.h"

namespace quorvex {

class CUserSet;
class SessionHost;

/// What the courtroom's recording does while somebody writes: it pauses when she is silent and goes
/// on with her next words. It also tells where in the recording a stroke was written.
class RecordingWatch {
 public:
  RecordingWatch(const CUserSet& user, SessionHost& host) : user_(user), host_(host) {}

  /// To be called when the session begins. Without a recording, the times of strokes count from
  /// here, behind the `recorded_ms` of earlier ones: what was heard then isn't what is written now.
  void Begin(std::int64_t recorded_ms = 0);
  /// To be called when the recording has begun or goes on: times count from its beginning, and the
  /// silence that pauses it from now.
  void FollowRecording();
  /// To be called in every pass: notices when somebody has paused the recording or let it go on.
  void WatchPause();

  /// To be called when a stroke has come.
  void EndSilence();
  std::chrono::steady_clock::duration GetSilence() const;
  /// Pauses the recording when the silence has lasted as long as the user allows.
  void PauseInSilence();
  /// Lets a paused recording go on, since text was written. `has_our_clock` says that the time in
  /// `written` comes from this computer's clock.
  void RestartRecording(const StrokeTime& written, bool has_our_clock);

  bool IsPausedByHand() const;
  /// Whether somebody has paused the recording by hand, and strokes come nevertheless.
  bool WritesWithoutSound() const;

  /// The time of the day, in milliseconds, from which the times of strokes count.
  std::int32_t start_time() const { return start_time_; }
  void StampStroke(TimedStroke& stroke, bool has_our_clock) const;
  /// The times that a stroke written now would get.
  ParagraphTime GetPresentTime() const;

 private:
  using Moment = std::chrono::steady_clock::time_point;
  bool WasWrittenInPause(const StrokeTime& written, bool has_our_clock) const;
  std::int32_t GetStampWithoutSound(const StrokeTime& written) const;

  const CUserSet& user_;
  SessionHost& host_;
  std::int32_t start_time_ = 0;
  std::int32_t recorded_ms_ = 0;  ///< before that time; 0 if the recording goes on since
  Moment last_stroke_;
  Moment last_unheard_;                       ///< when the recording was last off or paused
  std::optional<std::int32_t> paused_since_;  ///< a time of the day; none while recording
  bool paused_by_silence_ = false;            ///< so it ends when somebody writes
  std::optional<Moment> unheard_at_;          ///< last stroke in a pause that writing doesn't end
};

}  // namespace quorvex
