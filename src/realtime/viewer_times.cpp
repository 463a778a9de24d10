#include "realtime/viewer_times.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <set>
#include <utility>

#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/pages/pagination.h"
#include "realtime/output_event.h"

namespace quorvex {

namespace {

/// The time as viewers want it: with frames in the place of hundredths.
std::string TimeBytes(StrokeTime time) {
  time.hundredths = HundredthsToFrames(time.hundredths);
  return TimecodeText(time);
}

/// The first paragraph's line bears the time of its first stroke, which may have been taken back.
StrokeTime StartTime(const CParagraph& paragraph) {
  const StrokeTime begin = paragraph.GetTimeStamp().time;
  if (paragraph.Previous() || paragraph.GetUnitCount() == 0) return begin;
  const StrokeTime stroke = paragraph.GetUnit(0).time;
  const int milliseconds = TimeBytesToMs(stroke);
  return milliseconds > 0 && milliseconds < TimeBytesToMs(begin) ? stroke : begin;
}

/// The time with which viewers know the line of a paragraph that holds an index.
StrokeTime LineTime(CEngDoc& document, CParagraph& paragraph, int index) {
  CDocHandle at(document, paragraph, index);
  at.SetCharIndex(at.GetLineStart());
  const bool has_own_time = paragraph.Previous() || paragraph.GetTextLength() == 0;
  if (has_own_time && at.IsAtParagraphTextStart()) return StartTime(paragraph);
  at.SkipToTextChar();
  return at.GetTime().time;
}

/// One stroke may write several paragraphs, or the last line of one and the beginning of the next,
/// and what was typed has the time of what stands before. Viewers know lines by their time, so
/// these can only go together.
std::vector<CParagraph*> FindParagraphsOfOneTime(CEngDoc& document, CParagraph& paragraph) {
  const auto is_one = [&](CParagraph* above, const CParagraph* below) {
    if (!above || !below) return false;
    const std::string time = TimeBytes(StartTime(*below));
    return TimeBytes(StartTime(*above)) == time ||
           TimeBytes(LineTime(document, *above, above->GetTextLength())) == time;
  };
  CParagraph* first = &paragraph;
  while (is_one(first->Previous(), first)) first = first->Previous();
  std::vector<CParagraph*> all{first};
  while (is_one(all.back(), all.back()->Next())) all.push_back(all.back()->Next());
  return all;
}

/// The first paragraph whose lines count beside those of this one. Today's text is corrected though
/// viewers may still have some of another day with the same times.
CParagraph* FindFirstBeside(const CEngDoc& document, const CParagraph& paragraph) {
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  const bool is_of_today = earlier_days && earlier_days->IsBefore(paragraph);
  return is_of_today ? earlier_days->Next() : &document.GetFirstParagraph();
}

/// Whether viewers have lines of other paragraphs with times in the range. That is so where the
/// clock was set back: by its time nobody can tell one line from the other.
bool HoldsOtherLines(const CEngDoc& document, const CParagraph& first, const CParagraph& last,
                     const CParagraph* unsent, StrokeTime from, StrokeTime to) {
  const int begin = TimeBytesToMs(from);
  const int end = TimeBytesToMs(to);
  for (const CParagraph* at = FindFirstBeside(document, first); at; at = at->Next()) {
    if (at == &first) at = last.Next();
    if (!at || at == unsent) break;
    const int its_begin = TimeBytesToMs(StartTime(*at));
    if (!at->air().IsKnown() || its_begin == 0) continue;
    int its_end = at->Next() ? TimeBytesToMs(StartTime(*at->Next())) : its_begin;
    if (its_end < its_begin && at->GetUnitCount() > 0) {
      its_end = TimeBytesToMs(at->GetUnit(at->GetUnitCount() - 1).time);
    }
    if (its_begin < end && std::max(its_begin, its_end - 1) >= begin) return true;
  }
  return false;
}

/// The times of a paragraph's lines, in milliseconds.
struct TimeSpan {
  int begin;
  int end;

  bool Meets(const TimeSpan& other) const { return begin < other.end && other.begin < end; }
  void Add(const TimeSpan& other) {
    *this = {std::min(begin, other.begin), std::max(end, other.end)};
  }
};

constexpr int kFrame = 40;

TimeSpan GetTimeSpan(const CParagraph& paragraph) {
  const int begin = TimeBytesToMs(StartTime(paragraph));
  TimeSpan span{begin, begin + kFrame};
  for (const ParagraphUnit& unit : paragraph.units().all()) {
    if (const int time = TimeBytesToMs(unit.time); time > 0) span.Add({time, time + kFrame});
  }
  return span;
}

/// The first paragraph that viewers have also takes the place of those above it that they had
/// today.
StrokeTime FindTimeOfGone(const CParagraph& paragraph, const CParagraph* earlier_days) {
  const StrokeTime begin = StartTime(paragraph);
  if (earlier_days && !earlier_days->IsBefore(paragraph)) return begin;
  StrokeTime earliest = begin;
  for (const CParagraph* at = paragraph.Previous(); at; at = at->Previous()) {
    if (at->air().IsKnown()) return begin;
    if (at == earlier_days) break;
    const StrokeTime time = StartTime(*at);
    if (time != StrokeTime{}) earliest = std::min(earliest, time);
  }
  if (!earlier_days) return earliest;
  // Today's first paragraphs may have been removed. They were begun later than all text of before,
  // unless that ended at a later time of day.
  int end = 0;
  for (const CParagraph* at = earlier_days; at; at = at->Previous()) {
    end = std::max(end, GetTimeSpan(*at).end);
  }
  return std::min(earliest, MsToTimeBytes(end));
}

/// A paragraph may have been begun anew, at a later time. Viewers then still have the line that it
/// had before, with the time of an earlier stroke.
StrokeTime FindFormerBeginning(const CEngDoc& document, const CParagraph& first,
                               const CParagraph& last, StrokeTime begin) {
  TimeSpan before = GetTimeSpan(first);
  for (const CParagraph* at = &last; at != &first; at = at->Previous()) {
    before.Add(GetTimeSpan(*at));
  }
  before.end = TimeBytesToMs(begin);
  if (before.begin >= before.end) return begin;
  for (const CParagraph* at = FindFirstBeside(document, first); at; at = at->Next()) {
    if (at == &first) at = last.Next();
    if (!at) break;
    if (at->air().IsKnown() && GetTimeSpan(*at).Meets(before)) return begin;
  }
  return MsToTimeBytes(before.begin);
}

/// From when the first paragraph was begun to the next one behind the last that viewers have.
std::string TimeRange(const CEngDoc& document, const CParagraph& first, const CParagraph& last,
                      const CParagraph* unsent) {
  const std::string never(4, '\0');
  const StrokeTime no_end = MsToTimeBytes(std::numeric_limits<int>::max());
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  const bool is_of_earlier_day = earlier_days && !earlier_days->IsBefore(last);
  CParagraph* next = last.Next();
  while (next && next != unsent && !next->air().IsKnown() && !is_of_earlier_day) {
    next = next->Next();
  }
  if (next == unsent) next = nullptr;
  const StrokeTime begin = FindTimeOfGone(first, earlier_days);
  StrokeTime end = next ? StartTime(*next) : no_end;
  if (&last == earlier_days) end = MsToTimeBytes(GetTimeSpan(last).end);
  if (TimeBytes(begin) == never || TimeBytes(end) == never) return {};
  const int back = TimeBytesToMs(begin) - TimeBytesToMs(end);
  if (back > kDayMs / 2) end = no_end;  // the next one was begun after midnight
  // Viewers rather keep a line as it was than lose others, or get it twice.
  const bool is_set_back = back > 0 && back <= kDayMs / 2;
  const bool is_empty = TimeBytes(begin) == TimeBytes(end);
  if (is_set_back || is_empty || HoldsOtherLines(document, first, last, unsent, begin, end)) {
    return {};
  }
  return TimeBytes(FindFormerBeginning(document, first, last, begin)) + TimeBytes(end);
}

/// Whether viewers have a paragraph's lines among these, or on the wrong side of them.
bool IsInDisorder(const TimeSpan& span, const TimeSpan& lines, bool is_above) {
  const int back = is_above ? span.end - lines.begin : lines.end - span.begin;
  return span.Meets(lines) || (back > 0 && back < kDayMs / 2);
}

/// A stretch around a paragraph with all lines that viewers have of its time, and no others: what
/// stands above was begun earlier, and what stands below later.
struct LineStretch {
  std::vector<CParagraph*> paragraphs;
  TimeSpan span;
};

/// Where the clock was set back, it's all that lies between two stretches with the same times, and
/// both of these. Nothing when it has more text than `most`.
std::optional<LineStretch> FindStretch(CEngDoc& document, CParagraph& paragraph,
                                       const CParagraph* unsent, int most) {
  CParagraph* first = &paragraph;
  CParagraph* last = &paragraph;
  TimeSpan span = GetTimeSpan(paragraph);
  int text = paragraph.GetTextLength();
  for (bool grows = true; std::exchange(grows, false);) {
    for (CParagraph* at = FindFirstBeside(document, paragraph); at && at != unsent;
         at = at->Next()) {
      const bool is_above = at->IsBefore(*first);
      const bool is_outside = is_above || last->IsBefore(*at);
      if (!is_outside || !at->air().IsKnown() || !HasTimeForViewers(*at)) continue;
      if (!IsInDisorder(GetTimeSpan(*at), span, is_above)) continue;
      CParagraph*& end = is_above ? first : last;
      while (end != at) {
        end = is_above ? end->Previous() : end->Next();
        if (end->air().IsKnown()) span.Add(GetTimeSpan(*end));
        text += end->GetTextLength();
        if (text > most) return {};
      }
      grows = true;
    }
  }
  // Between this and what follows, viewers may still have lines that are gone.
  int next = std::numeric_limits<int>::max();
  for (const CParagraph* at = last->Next(); at && at != unsent; at = at->Next()) {
    const int begin = TimeBytesToMs(StartTime(*at));
    if (at->air().IsKnown() && begin >= span.end) next = std::min(next, begin);
  }
  span.end = next;
  LineStretch stretch{{first}, span};
  while (stretch.paragraphs.back() != last) {
    stretch.paragraphs.push_back(stretch.paragraphs.back()->Next());
  }
  return stretch;
}

/// The ranges of single lines, for paragraphs of another day that have the same minutes as others:
/// each line begins with one of their strokes. The first one comes last, since what replaces them
/// all stands there. None if that line can't be told from another one.
std::vector<std::string> FindOwnLines(CEngDoc& document,
                                      const std::vector<CParagraph*>& paragraphs) {
  const auto get_range = [](StrokeTime time) {
    return TimeBytes(time) + TimeBytes(MsToTimeBytes(TimeBytesToMs(time) + kFrame));
  };
  std::set<std::string> own;
  for (const CParagraph* const each : paragraphs) {
    for (const ParagraphUnit& unit : each->units().all()) {
      if (unit.time != StrokeTime{}) own.insert(get_range(unit.time));
    }
  }
  const std::string first = get_range(StartTime(*paragraphs.front()));
  own.insert(first);
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (!at->air().IsKnown() || std::ranges::find(paragraphs, at) != paragraphs.end()) continue;
    for (const auto& line : document.pagination().GetLines(*at)) {
      own.erase(get_range(LineTime(document, *at, line.start)));
    }
  }
  if (own.erase(first) == 0) return {};
  std::vector<std::string> ranges(own.begin(), own.end());
  ranges.push_back(first);
  return ranges;
}

}  // namespace

bool HasTimeForViewers(const CParagraph& paragraph) {
  return TimeBytesToMs(StartTime(paragraph)) > 0;
}

LinesOfViewers FindLinesOfViewers(CEngDoc& document, CParagraph& paragraph,
                                  const CParagraph* unsent, bool always) {
  LinesOfViewers lines{.paragraphs = FindParagraphsOfOneTime(document, paragraph)};
  const std::string range =
      TimeRange(document, *lines.paragraphs.front(), *lines.paragraphs.back(), unsent);
  if (!range.empty()) {
    lines.times = {range};
    return lines;
  }
  if (!HasTimeForViewers(paragraph)) return lines;
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  if (earlier_days && !earlier_days->IsBefore(paragraph)) {
    lines.times = FindOwnLines(document, lines.paragraphs);
    return lines;
  }
  const CParagraph* const next = lines.paragraphs.back()->Next();
  const bool has_end = !next || !next->air().IsKnown() || HasTimeForViewers(*next);
  if (!has_end && !always) return lines;
  // Text that was moved or typed may stand behind some of a later time.
  constexpr int kFew = 2000;  // characters: two seconds with 9600 baud
  const int most = always ? std::numeric_limits<int>::max() : kFew;
  if (std::optional<LineStretch> stretch = FindStretch(document, paragraph, unsent, most)) {
    const auto [begin, end] = stretch->span;
    lines = {std::move(stretch->paragraphs),
             {TimeBytes(MsToTimeBytes(begin)) + TimeBytes(MsToTimeBytes(end))},
             always};
  }
  return lines;
}

void CorrectBeginningOfDay(CEngDoc& document, const CParagraph& corrected) {
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  if (!earlier_days || earlier_days->IsBefore(corrected)) return;
  const CParagraph* next = corrected.Next();
  while (next && !next->air().IsKnown()) next = next->Next();
  if (!next || !earlier_days->IsBefore(*next)) return;
  TimeSpan span = GetTimeSpan(*next);
  if (next->Next()) span.Add(GetTimeSpan(*next->Next()));
  const CParagraph* at = earlier_days;
  while (at && !GetTimeSpan(*at).Meets(span)) at = at->Previous();
  if (!at) document.AddCorrection(*next);
}

}  // namespace quorvex
