#include "translation/session/recording_watch.h"

#include <algorithm>
#include <utility>

#include "audio/transcript/timecodes.h"
#include "core/time/clock.h"
#include "settings/user_set.h"
#include "translation/session/session_host.h"

namespace quorvex {

namespace {

/// The milliseconds from a time of the day to a later one, perhaps past midnight.
std::int32_t Elapsed(std::int32_t from, std::int32_t to) {
  if (to >= from) return to - from;
  // A time that is less than an hour earlier isn't a day later: clocks are set now and then.
  return from - to < kDayMs / 24 ? 0 : to + kDayMs - from;
}

/// Whether this is a dictated word without a time: recognition may tell that only later.
bool IsUntimedWord(const TimedStroke& stroke) {
  return stroke.stroke.layout == kTextLayout && TimeBytesToMs(stroke.time) == 0;
}

}  // namespace

void RecordingWatch::Begin(std::int64_t recorded_ms) {
  start_time_ = GetTimeOfDayMs();
  recorded_ms_ = static_cast<std::int32_t>(recorded_ms);
  EndSilence();
}

void RecordingWatch::FollowRecording() {
  const SessionRecorder* const recorder = host_.recorder();
  if (recorder == nullptr) return;
  start_time_ = GetTimeOfDayMs() - recorder->GetRecordedMilliseconds();
  recorded_ms_ = 0;
  EndSilence();
}

void RecordingWatch::WatchPause() {
  const SessionRecorder* const recorder = host_.recorder();
  const bool is_heard = recorder != nullptr && recorder->IsRecording() && !recorder->IsPaused();
  if (!is_heard) last_unheard_ = Clock::Get().Steady();
  if (recorder == nullptr || !recorder->IsPaused()) {
    if (std::exchange(paused_since_, std::nullopt)) paused_by_silence_ = false;
  } else if (!paused_since_) {
    paused_since_ = GetTimeOfDayMs();
  }
}

void RecordingWatch::EndSilence() { last_stroke_ = Clock::Get().Steady(); }

std::chrono::steady_clock::duration RecordingWatch::GetSilence() const {
  return Clock::Get().Steady() - last_stroke_;
}

void RecordingWatch::PauseInSilence() {
  const int minutes = user_.settings.translation.auto_pause;
  SessionRecorder* const recorder = host_.recorder();
  // Whoever lets the recording go on by hand means to record, and may write later.
  const auto unwritten = std::min(GetSilence(), Clock::Get().Steady() - last_unheard_);
  const bool long_silence = minutes != 0 && unwritten > std::chrono::minutes(minutes);
  if (long_silence && recorder != nullptr && recorder->IsRecording() && !recorder->IsPaused()) {
    recorder->PauseRecording(true);
    paused_by_silence_ = true;
  }
}

/// Whether a stroke was written after the pause began. The last words before a pause often become
/// text only during it, and must not end it: what is said then is off the record.
bool RecordingWatch::WasWrittenInPause(const StrokeTime& written, bool has_our_clock) const {
  // No stroke waits longer for its text. One that seems older comes from a clock that is wrong.
  const std::int32_t longest_wait = user_.settings.translation.realtime_delay + 10'000;
  const std::int32_t now = GetTimeOfDayMs();
  const std::int32_t since_pause = WithinDay(std::int64_t{now} - paused_since_.value_or(now));
  const std::int32_t age = WithinDay(std::int64_t{now} - TimeBytesToMs(written));
  return since_pause >= (has_our_clock ? std::min(age, longest_wait) : longest_wait);
}

/// A pause that silence has caused ends when somebody writes again. One that was made by hand
/// doesn't, since people are talking off the record.
void RecordingWatch::RestartRecording(const StrokeTime& written, bool has_our_clock) {
  SessionRecorder* const recorder = host_.recorder();
  if (recorder == nullptr || !recorder->IsRecording() || !recorder->IsPaused() ||
      !WasWrittenInPause(written, has_our_clock)) {
    return;
  }
  if (!paused_by_silence_ || !user_.settings.translation.auto_restart) {
    unheard_at_ = Clock::Get().Steady();
    return;
  }
  recorder->StopPlayback();
  recorder->PauseRecording(false);
  FollowRecording();
}

bool RecordingWatch::IsPausedByHand() const {
  const SessionRecorder* const recorder = host_.recorder();
  return recorder != nullptr && recorder->IsPaused() && !paused_by_silence_;
}

bool RecordingWatch::WritesWithoutSound() const {
  constexpr std::chrono::seconds kShown{10};
  const SessionRecorder* const recorder = host_.recorder();
  return unheard_at_ && Clock::Get().Steady() - *unheard_at_ < kShown && recorder != nullptr &&
         recorder->IsRecording() && recorder->IsPaused();
}

void RecordingWatch::StampStroke(TimedStroke& stroke, bool has_our_clock) const {
  const std::int32_t audio = host_.GetAudioTime();
  const bool brings_its_own = user_.settings.translation.current_writer == kStrokeLinkWriter;
  if (audio != 0) {
    // The place in the recording where the stroke was written, however long it has waited since.
    const std::int32_t written = has_our_clock ? TimeBytesToMs(stroke.time) : 0;
    stroke.milliseconds =
        GetStampOfTime(audio, written, paused_since_ ? *paused_since_ : GetTimeOfDayMs());
  } else if (!brings_its_own && !IsUntimedWord(stroke)) {
    stroke.milliseconds = GetStampWithoutSound(stroke.time);
  }
}

ParagraphTime RecordingWatch::GetPresentTime() const {
  const StrokeTime now = GetLocalTimeBytes();
  const std::int32_t audio = host_.GetAudioTime();
  return {now, audio != 0 ? audio : GetStampWithoutSound(now)};
}

std::int32_t RecordingWatch::GetStampWithoutSound(const StrokeTime& written) const {
  return recorded_ms_ + Elapsed(start_time_, TimeBytesToMs(written));
}

}  // namespace quorvex
