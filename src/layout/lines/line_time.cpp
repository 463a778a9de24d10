#include <algorithm>
#include <cstdlib>

#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "layout/lines/line_parts.h"
#include "layout/lines/narrow_lines.h"
#include "layout/pages/running_paragraphs.h"

namespace quorvex {
namespace {

/// Whether the line shows a time, by the transcript's setting.
bool IsTimedLine(const PageLayout& layout, const PageLine& line, bool timed_format) {
  const int half_line = line.position.line;
  switch (layout.time_frequency) {
    case 1:
      return line.first;
    case 2:
      return line.first && timed_format;
    case 3:
      return true;
    case 4:
      return timed_format;
    case 5:  // lines 1, 5, 10, 15 ...
      return half_line == 0 || (half_line + 2) % 10 == 0;
    case 6:
      return half_line == 0;
    default:
      return false;
  }
}

/// The time of day, the time since the recording began, or both.
std::string TimeText(const PageLayout& layout, const ParagraphTime& time) {
  constexpr int kElapsed = 1;
  constexpr int kBoth = 2;
  std::string text;
  if (layout.time_style != kElapsed && time.time != StrokeTime()) {
    text = FormatClockTime(time.time, layout.time_size);
  }
  if (layout.time_style == kElapsed || layout.time_style == kBoth) {
    if (time.elapsed < 0) text += '-';
    // A minute is 00:01:00 by any clock, and never 12:01:00 AM.
    const int fields = std::clamp(layout.time_size, 1, 4);
    if (time.elapsed != 0) {
      text += FormatTimecode(std::abs(time.elapsed)).substr(0, 3 * fields - 1);
    }
  }
  return text;
}

/// Narrows a time that would run into the line or off the paper. Two times, or one with frames, are
/// longer than the margin that is meant for them.
void KeepClearOfLine(CTextUnit& time, const PageLine& line, int page_width) {
  constexpr int kNarrowest = 40;
  constexpr int kGap = 60;
  int room = std::min(time.width, std::max(page_width - time.x, 0));
  for (const CTextUnit& unit : line.units) {
    if (unit.x > time.x) room = std::min(room, unit.x - time.x);
  }
  if (room < time.width) Narrow(time, std::max(100 * (room - kGap) / time.width, kNarrowest));
}

}  // namespace

int GetTimeLength(const CEngDoc& document) {
  const PageLayout& layout = document.header().layout;
  PageLine first_line;
  first_line.first = true;
  const bool has_timed_format = std::ranges::any_of(
      document.header().formats,
      [](const PghFormatData& format) { return (format.flags & kPghTimecoded) != 0; });
  if (!IsTimedLine(layout, first_line, has_timed_format)) return 0;
  return static_cast<int>(TimeText(layout, {{12, 0, 0, 0}, 1}).size());
}

ParagraphTime GetShownTime(const LayoutContext& context, CParagraph& paragraph, int index) {
  ParagraphTime time = CDocHandle(context.document(), paragraph, index).GetTime();
  time.elapsed = ShownElapsed(time.elapsed);
  const int offset = context.layout().timecode_offset;
  if (const int clock = TimeBytesToMs(time.time); clock != 0) {
    time.time = MsToTimeBytes(((clock + offset) % kDayMs + kDayMs) % kDayMs);
  }
  if (time.elapsed != 0 && context.options().offset_elapsed) time.elapsed += offset;
  return time;
}

void AddTime(const LayoutContext& context, PageLine& line, CParagraph& paragraph,
             const PghFormatData& format) {
  const PageLayout& layout = context.layout();
  if (line.kind != LineKind::kText || !context.options().timecodes) return;
  if (line.position.omitted & kOmitTimecodes) return;
  if (!IsTimedLine(layout, line, (format.flags & kPghTimecoded) != 0)) return;
  if (context.document().Get<RunningParagraphs>().IsOfIndex(paragraph)) return;
  const int first = paragraph.text().SkipCodes(line.start.index);
  const std::string text = TimeText(layout, GetShownTime(context, paragraph, first));
  if (text.empty()) return;
  CTextUnit unit = context.MakeUnit(StdStringToWString(text), kTimeUnit, layout.time_font,
                                    layout.time_margin - context.hidden(), line.bottom());
  context.Finish(unit);
  KeepClearOfLine(unit, line, layout.page_width);
  line.units.push_back(std::move(unit));
}

}  // namespace quorvex
