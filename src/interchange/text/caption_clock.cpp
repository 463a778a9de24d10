#include "interchange/text/caption_clock.h"

#include <algorithm>

#include "core/time/time_text.h"

namespace quorvex {

std::int64_t CaptionClock::Read(const CDocHandle& at) {
  ParagraphTime now = at.GetTime();
  // Nobody has said this text, or not here.
  if (now.time == StrokeTime() || now.elapsed == kNoSound) now = last_;
  const auto show = [&](const ParagraphTime& time) {
    return shows_ == Shows::kTimeOfDay ? TimeBytesToMs(time.time) : time.elapsed;
  };
  const int since = (TimeBytesToMs(now.time) - TimeBytesToMs(last_.time) + kDayMs) % kDayMs;
  const bool goes_on = since > 0 && since < kDayMs / 2;
  if (show(now) < show(last_) && goes_on) before_ += show(last_) + since - show(now);
  last_ = now;
  const std::int64_t time = before_ + show(now);
  return std::max<std::int64_t>(time + at.GetDocument().header().layout.timecode_offset, 0);
}

}  // namespace quorvex
