#pragma once

#include <cstdint>
#include <ctime>
#include <string>
#include <string_view>

#include "core/steno/steno.h"

namespace quorvex {

/// A timecode of hours, minutes, seconds and frames at 30 a second: "01:02:03:29", or "01:02:03.29"
/// with `dot_before_frames`. A negative one has a "-" in front.
std::string FormatTimecode(std::int64_t milliseconds, bool dot_before_frames = false);
/// Reads the form with colons; missing fields count 0. A timecode that is written and read again
/// shows the same frame.
std::int64_t ParseTimecodeMs(std::string_view text);
/// Moves a timecode up (`delta` 1) or down (-1) by one unit of the field in which the caret stands:
/// hours, minutes, seconds or frames.
std::int64_t SpinTimeField(int caret, std::int64_t milliseconds, int delta);

enum class HourRange { kTwelve = 0, kTwentyFour = 1, kTwelveWithoutMark = 2 };
void SetClockStyle(HourRange hours, std::string am = "AM", std::string pm = "PM");

/// The time of day in the user's clock style. `fields` is 2 for hours and minutes, 3 with seconds,
/// 4 or more with all.
std::string FormatClockTime(const StrokeTime& time, int fields);

/// strftime for the user's formats, in English whatever the system's language. "#" as in "%#d"
/// drops leading zeros, "%#c" and "%#x" are long forms. The program's own fields %T, %F, %N, %G
/// and %E stay as they are, as does what is no field.
std::string FormatDateTimeText(std::string_view format, const std::tm& time);
std::tm LocalTime(std::time_t time);

}  // namespace quorvex
