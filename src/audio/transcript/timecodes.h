#pragma once

#include <cstdint>
#include <optional>

#include "core/time/clock.h"
#include "document/model/doc_handle.h"

namespace quorvex {

struct PageLayout;

/// When the text was heard. What comes from another job has no sound here, and goes by what stands
/// before it.
ParagraphTime GetTimeOfSound(const CDocHandle& at);
/// False for words of another job that stand in front of all that was heard here.
bool HasSoundAt(const CDocHandle& at);
/// Where in the recording the stroke behind the text was written, in milliseconds. A stroke without
/// a stamp is placed by its time of day, or else by its paragraph.
std::int64_t GetAudioStamp(const CDocHandle& at);
/// Where playing starts for that text: with the transcript's offset, which can lead before the
/// beginning.
std::int64_t GetAudioPosition(const CDocHandle& at);

/// The word for a place that is being heard: the first from `at` on that is still to come. It is at
/// most a few lines further.
CDocHandle FollowPlayback(CDocHandle at, std::int64_t position);

/// Notes the time of day at which the recording's beginning lies, if it has gone on without a
/// pause.
void SetRecordingStart(CEngDoc& document, std::int32_t time_of_day);
/// How long the recording of a transcript is by the stamps of its words, wherever it lies. 0 when
/// nobody has recorded. Words that are deleted don't count: the transcript may be a copy in which
/// another job begins.
std::int64_t CountRecordedMs(const CEngDoc& document);
/// The stamp with which a sitting begins: behind the recording, or, as somebody else's recorder
/// runs on over a break, as long behind the last word as the clock says.
std::int64_t FindNextStamp(const CEngDoc& document);
/// A stamp as the user's clock rate for the recording has it.
std::int64_t ToRealMs(const PageLayout& layout, std::int64_t stamp);
/// Milliseconds from the recording's start to a time of day, also across midnight.
std::int32_t SinceRecordingStart(std::int32_t start, std::int32_t time_of_day);
/// The time of day for a time that a shift may have moved into another day.
std::int32_t WithinDay(std::int64_t ms);

/// What becomes of the two times of strokes.
struct TimeShift {
  std::int64_t absolute = 0;  ///< added to the time of day
  std::int64_t relative = 0;  ///< added to the stamp
  bool zero_absolute = false;
  bool zero_relative = false;
  /// For words that were taken over from another job and have no sound here yet: the times of the
  /// first one. It gets the relative time, and the others follow as they were recorded there, or
  /// else written.
  std::optional<ParagraphTime> silent_since = std::nullopt;

  ParagraphTime Apply(const ParagraphTime& time) const;
  void ApplyTo(ParagraphUnit& stroke) const;
};

/// When the first stroke of a stretch was written, if none of them has sound here.
std::optional<ParagraphTime> FindSilentStart(const CDocHandle& start, const CDocHandle& end);

/// Shifts the times of the strokes from the one behind `start` up to, not including, the one behind
/// `end`.
void ShiftTimes(const CDocHandle& start, const CDocHandle& end, const TimeShift& shift);

/// The stamp of a moment just past, given that of the present, or of another time of the day. Never
/// the 0 of "no stamp".
std::int32_t GetStampOfTime(std::int32_t present_stamp, std::int32_t time_of_day,
                            std::int32_t present = GetTimeOfDayMs());

}  // namespace quorvex
