#include "interchange/text/caption_clock.h"

#include <algorithm>

#include "audio/transcript/timecodes.h"
#include "core/time/time_text.h"
#include "document/eng_doc.h"

namespace quorvex {
namespace {

/// The last paragraph with sound, or the start of the text.
CDocHandle FindLastSound(CEngDoc& document) {
  const auto has_sound = [](const ParagraphUnit& stroke) {
    return stroke.time != StrokeTime() && HasSound(stroke.milliseconds);
  };
  CParagraph* at = &document.GetLastParagraph();
  while (at->Previous() && std::ranges::none_of(at->units().all(), has_sound)) at = at->Previous();
  return {document, *at, 0};
}

}  // namespace

/// The time for a word from a job with another recording. One that was put among others has theirs,
/// but where parts of a day were joined, each word follows the one before as it was written.
ParagraphTime CaptionClock::FollowTimeOfDay(const CDocHandle& at, ParagraphTime said) {
  if (!last_sound_) last_sound_ = FindLastSound(at.GetDocument());
  const int since = (TimeBytesToMs(said.time) - TimeBytesToMs(last_.time) + kDayMs) % kDayMs;
  const bool is_first = last_.time == StrokeTime();
  if (at.IsBefore(*last_sound_) || (!is_first && since >= kDayMs / 2)) return last_;
  said.elapsed = is_first ? 0 : last_.elapsed + since;
  return said;
}

std::int64_t CaptionClock::Read(const CDocHandle& at) {
  ParagraphTime now = at.GetTime();
  if (!HasSound(now.elapsed)) now = FollowTimeOfDay(at, now);
  // Nobody has said this text, or given it a time.
  if (now.time == StrokeTime() && now.elapsed == 0) now = last_;
  const auto show = [&](const ParagraphTime& time) {
    return shows_ == Shows::kTimeOfDay ? TimeBytesToMs(time.time) : time.elapsed;
  };
  const int since = (TimeBytesToMs(now.time) - TimeBytesToMs(last_.time) + kDayMs) % kDayMs;
  const bool goes_on = since > 0 && since < kDayMs / 2;
  // Text that came with the time of day only has the same place in the sound throughout.
  const bool has_no_place = now.elapsed == 0 && last_.elapsed == 0 && last_.time != StrokeTime();
  if ((show(now) < show(last_) || has_no_place) && goes_on)
    before_ += show(last_) + since - show(now);
  last_ = now;
  const std::int64_t time = before_ + show(now);
  const PageLayout& layout = at.GetDocument().header().layout;
  const bool is_heard = shows_ == Shows::kElapsed;
  return std::max<std::int64_t>((is_heard ? ToRealMs(layout, time) : time) + layout.timecode_offset,
                                0);
}

}  // namespace quorvex
