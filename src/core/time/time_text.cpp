#include "core/time/time_text.h"

#include <cstdlib>
#include <utility>

#include <locale.h>

#include "core/text/strings.h"
#include "core/time/clock.h"

namespace quorvex {
namespace {

struct ClockStyle {
  HourRange hours = HourRange::kTwentyFour;
  std::string am = "AM";
  std::string pm = "PM";
};
ClockStyle clock_style;

std::string TwoDigits(std::int64_t value) {
  return value < 10 ? '0' + std::to_string(value) : std::to_string(value);
}

std::string Expand(const char* format, const std::tm& time) {
  static const locale_t english = newlocale(LC_ALL_MASK, "C", nullptr);
  char text[128];
  return std::string(text, strftime_l(text, sizeof text, format, &time, english));
}

std::string WithoutLeadingZeros(std::string digits) {
  const std::size_t first = digits.find_first_not_of('0');
  return digits.erase(0, first == digits.npos ? digits.size() - 1 : first);
}

/// The text of one field of a format; empty when the letter names no field.
std::string ExpandField(char field, bool without_zeros, const std::tm& time) {
  switch (field) {
    case 'c':
      return Expand(without_zeros ? "%A, %B %d, %Y, %H:%M:%S" : "%m/%d/%y %H:%M:%S", time);
    case 'x':
      return Expand(without_zeros ? "%A, %B %d, %Y" : "%m/%d/%y", time);
    case 'd':
    case 'H':
    case 'I':
    case 'j':
    case 'm':
    case 'M':
    case 'S':
    case 'U':
    case 'w':
    case 'W':
    case 'y':
    case 'Y': {
      std::string digits = Expand((std::string("%") + field).c_str(), time);
      return without_zeros ? WithoutLeadingZeros(std::move(digits)) : digits;
    }
    case 'a':
    case 'A':
    case 'b':
    case 'B':
    case 'p':
    case 'X':
    case 'z':
    case 'Z':
    case '%':
      return Expand((std::string("%") + field).c_str(), time);
    default:
      return {};
  }
}

}  // namespace

std::string FormatTimecode(std::int64_t milliseconds, bool dot_before_frames) {
  const std::int64_t ms = std::llabs(milliseconds);
  return (milliseconds < 0 ? "-" : "") + TwoDigits(ms / 3'600'000) + ':' +
         TwoDigits(ms / 60'000 % 60) + ':' + TwoDigits(ms / 1'000 % 60) +
         (dot_before_frames ? '.' : ':') + TwoDigits(ms % 1'000 * 30 / 1'000);
}

std::int64_t ParseTimecodeMs(std::string_view text) {
  const bool negative = text.starts_with('-');
  if (negative) text.remove_prefix(1);
  const auto fields = SplitString(text, ':');
  const auto field = [&fields](std::size_t i) -> std::int64_t {
    return i < fields.size() ? StringToInt(fields[i]) : 0;
  };
  // Milliseconds are rounded up, since the one below would still belong to the frame before.
  const std::int64_t frames = (field(3) * 1'000 + 29) / 30;
  const std::int64_t ms = field(0) * 3'600'000 + field(1) * 60'000 + field(2) * 1'000 + frames;
  return negative ? -ms : ms;
}

std::int64_t SpinTimeField(int caret, std::int64_t milliseconds, int delta) {
  if (delta != 1 && delta != -1) return milliseconds;
  if (milliseconds < 0) --caret;  // the "-" in front moves the fields by one place
  if (caret <= 2) return milliseconds + delta * 3'600'000;
  if (caret <= 5) return milliseconds + delta * 60'000;
  if (caret <= 8) return milliseconds + delta * 1'000;
  // A frame is 33 1/3 ms: these steps always reach the next frame and never skip one.
  return milliseconds + (delta > 0 ? 36 : -33);
}

void SetClockStyle(HourRange hours, std::string am, std::string pm) {
  clock_style = {hours, std::move(am), std::move(pm)};
}

std::string FormatClockTime(const StrokeTime& time, int fields) {
  const bool twelve = clock_style.hours != HourRange::kTwentyFour;
  std::string text = TwoDigits(twelve ? (time.hour + 11) % 12 + 1 : time.hour);
  if (twelve && text[0] == '0') text[0] = ' ';
  if (fields >= 2) text += ':' + TwoDigits(time.minute);
  if (fields >= 3) text += ':' + TwoDigits(time.second);
  if (fields >= 4) text += ':' + TwoDigits(HundredthsToFrames(time.hundredths));
  if (clock_style.hours == HourRange::kTwelve) {
    text += ' ' + (time.hour < 12 ? clock_style.am : clock_style.pm);
  }
  return text;
}

std::string FormatDateTimeText(std::string_view format, const std::tm& time) {
  std::string text;
  while (!format.empty()) {
    const std::size_t percent = format.find('%');
    text += format.substr(0, percent);
    if (percent == format.npos) break;
    format.remove_prefix(percent);

    const bool without_zeros = format.substr(1).starts_with('#');
    const std::size_t length = without_zeros ? 3 : 2;
    const std::string field =
        format.size() >= length ? ExpandField(format[length - 1], without_zeros, time) : "";
    text += field.empty() ? format.substr(0, 1) : std::string_view(field);
    format.remove_prefix(field.empty() ? 1 : length);
  }
  return text;
}

std::tm LocalTime(std::time_t time) {
  std::tm local{};
  localtime_r(&time, &local);
  return local;
}

}  // namespace quorvex
