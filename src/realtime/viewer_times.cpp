#include "realtime/viewer_times.h"

#include <algorithm>
#include <limits>
#include <map>
#include <optional>
#include <set>
#include <utility>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/model/stroke_identity.h"
#include "realtime/air_lines.h"
#include "realtime/jobs_on_air.h"
#include "realtime/lines_on_air.h"
#include "realtime/output_event.h"

namespace quorvex {

namespace {

/// When a paragraph was begun, or gone on with today.
StrokeTime StartTime(const CEngDoc& document, const CParagraph& paragraph) {
  const int today = FindStrokeOfToday(document, paragraph);
  return today == -1 ? paragraph.GetTimeStamp().time : paragraph.GetStrokeUnit(today).time;
}

/// The time with which viewers know the line of a paragraph that holds an index.
StrokeTime LineTime(CEngDoc& document, CParagraph& paragraph, int index) {
  const std::vector<int> starts = GetAirLineStarts(document, paragraph);
  const auto next = std::ranges::upper_bound(starts, std::max(index, 0));
  CDocHandle at(document, paragraph, *std::prev(next));
  if (!at.IsAtParagraphTextStart()) at.SkipToTextChar();
  return GetLineTime(at);
}

/// The first paragraph whose lines count beside those of this one. Today's text is corrected though
/// viewers may still have some of another day with the same times.
CParagraph* FindFirstBeside(const CEngDoc& document, const CParagraph& paragraph) {
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  const bool is_of_today = earlier_days && earlier_days->IsBefore(paragraph);
  return is_of_today ? earlier_days->Next() : &document.GetFirstParagraph();
}

/// One stroke may write several paragraphs, or the last line of one and the beginning of the next,
/// and what was typed has the time of what stands before. Viewers know lines by their time, so
/// these can only go together. Returns all from `first` to `last`, with their like around them.
std::vector<CParagraph*> FindParagraphsOfOneTime(const CEngDoc& document, CParagraph* first,
                                                 const CParagraph& last, const LinesOnAir& told) {
  const auto get_time = [&](StrokeTime time) { return told.GetTimeFor(TimeBytes(time)); };
  const auto is_one = [&](CParagraph* above, const CParagraph* below) {
    if (!above || !below) return false;
    const std::string time = get_time(StartTime(document, *below));
    // Any word may have begun a line before somebody changed the text above it.
    return get_time(StartTime(document, *above)) == time ||
           std::ranges::any_of(above->units().all(), [&](const ParagraphUnit& unit) {
             return get_time(unit.time) == time;
           });
  };
  const CParagraph* const highest = FindFirstBeside(document, last);
  while (first != highest && is_one(first->Previous(), first)) first = first->Previous();
  std::vector<CParagraph*> all{first};
  while (all.back()->IsBefore(last) || is_one(all.back(), all.back()->Next())) {
    all.push_back(all.back()->Next());
  }
  return all;
}

constexpr int kFew = 2000;  // characters: two seconds with 9600 baud
constexpr int kFrame = 40;
constexpr int kNoEnd = std::numeric_limits<int>::max();
/// The time of the line in which live text goes on behind another job after midnight.
constexpr int kBehindAll = kNoEnd - kFrame;

/// The times of some lines, in milliseconds.
struct TimeSpan {
  int begin;
  int end;

  bool Meets(const TimeSpan& other) const { return begin < other.end && other.begin < end; }
  void Add(const TimeSpan& other) {
    *this = {std::min(begin, other.begin), std::max(end, other.end)};
  }
};

/// The times of all lines that count beside those of a paragraph, in the order of the day: after
/// midnight they go on beyond 24 hours.
class LineTimes {
 public:
  LineTimes(const CEngDoc& document, const CParagraph& paragraph)
      : document_(document),
        first_paragraph_(FindFirstBeside(document, paragraph)),
        on_air_(FindTimesOnAir(document)) {
    // At night all later times are the evening's, whichever job has them.
    if (GetTimeOfDayMs() < kEndOfDayOnAir) {
      begin_ = kEndOfDayOnAir;
      return;
    }
    // A session may last until the morning.
    int first = kNoEnd;
    int last = 0;
    for (const CParagraph* at = first_paragraph_; at; at = at->Next()) {
      if (!at->air().IsKnown()) continue;
      const int units = at->GetUnitCount();
      for (const StrokeTime& time :
           {StartTime(document, *at), units > 0 ? at->GetUnit(units - 1).time : StrokeTime()}) {
        const int now = TimeBytesToMs(time);
        if (now == 0) continue;
        if (last - now > kDayMs / 2) {
          begin_ = first;
          return;
        }
        first = std::min(first, now);
        last = now;
      }
    }
  }

  CParagraph* first_paragraph() const { return first_paragraph_; }

  int Count(StrokeTime time) const {
    const int ms = TimeBytesToMs(time);
    return ms > 0 ? CountOnAir(ms) : ms;
  }
  int CountStart(const CParagraph& paragraph) const {
    return Count(StartTime(document_, paragraph));
  }
  /// From when on viewers may have lines of the job.
  int CountBegin() const {
    return on_air_.begin ? std::max(CountOnAir(*on_air_.begin), kFrame) : kNoEnd;
  }
  TimeSpan GetSpan(const CParagraph& paragraph) const {
    const int begin = CountStart(paragraph);
    TimeSpan span{begin, begin + kFrame};
    const int today = FindStrokeOfToday(document_, paragraph);
    for (int i = today == -1 ? 0 : paragraph.FindEntryStart(today); i < paragraph.GetUnitCount();
         ++i) {
      const int time = Count(paragraph.GetUnit(i).time);
      if (time > 0) span.Add({time, time + kFrame});
    }
    return span;
  }

  /// Whether viewers may have the paragraph's line behind another job, though it was begun before.
  bool HasGoneOnBehindOtherJob(const CParagraph& paragraph) const {
    const TimeSpan span = GetSpan(paragraph);
    return std::ranges::any_of(on_air_.of_others, [&](const std::pair<int, int>& other) {
      const int begin = CountOnAir(other.first);
      return begin > span.begin && begin < span.end;
    });
  }

  /// The span as viewers are told of it, without what they have of other jobs: each range with the
  /// paragraphs that stand there.
  std::vector<LinesOfViewers::Range> Describe(CEngDoc& document, const TimeSpan& span,
                                              const std::vector<CParagraph*>& paragraphs) const {
    const std::vector<TimeSpan> parts = FindParts(span);
    std::vector<std::vector<LinesOfViewers::Range>> ranges;
    for (const TimeSpan& part : parts) ranges.push_back(DescribePart(part));
    std::vector<CParagraph*> behind_all;
    for (CParagraph* const each : paragraphs) {
      const int end = std::min(CountEnd(document, *each), CountNext(*each) - 1);
      const auto begun =
          std::ranges::count_if(parts, [end](const TimeSpan& part) { return part.begin <= end; });
      std::size_t part = static_cast<std::size_t>(std::max<std::ptrdiff_t>(begun, 1) - 1);
      // One that has gone on behind another job after midnight has no line there that viewers know:
      // they would put it at the top. As long as live text goes on in it, it stands behind all
      // lines, and later where it was begun, or among the evening's.
      const auto has_begun_before = [&] {
        return parts[part].begin >= kDayMs && CountStart(*each) < parts[part].begin;
      };
      if (has_begun_before() && span.end == kNoEnd) {
        behind_all.push_back(each);
        continue;
      }
      while (part > 0 && has_begun_before()) --part;
      auto& of_part = ranges[part];
      // The evening's lines may be gone, and theirs stand behind midnight.
      const bool is_morning = CountStart(*paragraphs.front()) >= kDayMs;
      (is_morning ? of_part.front() : of_part.back()).paragraphs.push_back(each);
    }
    std::vector<LinesOfViewers::Range> all;
    // What replaces lines stands where viewers have the first of them, and that may be behind the
    // other jobs. Once these lines are gone, it stands in front of them, but for midnight.
    for (std::size_t i = 0; begin_ == 0 && i + 1 < ranges.size(); ++i) {
      for (const LinesOfViewers::Range& range : ranges[i]) {
        if (!range.paragraphs.empty()) all.push_back({.times = range.times});
      }
    }
    for (auto& of_part : ranges) std::ranges::move(of_part, std::back_inserter(all));
    const bool may_stand_behind_all =
        paragraphs.empty() || !behind_all.empty() ||
        std::ranges::any_of(
            paragraphs, [this](const CParagraph* each) { return HasGoneOnBehindOtherJob(*each); });
    if (may_stand_behind_all && parts.back().begin >= kDayMs) {
      all.push_back(GetRange(kBehindAll, kNoEnd, behind_all));
    }
    return all;
  }

 private:
  /// When the next paragraph of viewers begins, if that was later. A correction of this one alone
  /// reaches no further.
  int CountNext(const CParagraph& paragraph) const {
    const CParagraph* next = paragraph.Next();
    while (next && !next->air().IsKnown()) next = next->Next();
    const int begin = next ? CountStart(*next) : 0;
    return begin > CountStart(paragraph) ? begin : kNoEnd;
  }

  /// The time of the last word that viewers have of a paragraph. One in which live text has gone on
  /// since other jobs went out stands behind these, whatever is left there.
  int CountEnd(CEngDoc& document, CParagraph& paragraph) const {
    const int strokes = paragraph.GetUnitCount();
    const bool is_behind_others =
        strokes == 0 || !WasOtherJobOnAirSince(document, paragraph.GetUnit(strokes - 1).time);
    if (paragraph.air().has_begun() && is_behind_others) return kNoEnd - 1;
    for (int i = paragraph.GetTextLength(); i-- > 0;) {
      const bool is_shown = paragraph.text().IsTextAt(i) && paragraph.air().IsKnownAt(i);
      if (!is_shown || !IsWordChar(paragraph.GetCharAt(i))) continue;
      return Count(CDocHandle(document, paragraph, i).GetTime().time);
    }
    return CountStart(paragraph);
  }

  static LinesOfViewers::Range GetRange(int begin, int end,
                                        std::vector<CParagraph*> paragraphs = {}) {
    return {.times = TimeBytes(MsToTimeBytes(begin)) + TimeBytes(MsToTimeBytes(end)),
            .paragraphs = std::move(paragraphs)};
  }

  /// In two ranges when it holds midnight. That with its beginning comes last, since what replaces
  /// the lines stands there.
  std::vector<LinesOfViewers::Range> DescribePart(const TimeSpan& span) const {
    const int end = span.end == kNoEnd ? FindEnd() : span.end;
    if (span.begin >= kDayMs) return {GetRange(span.begin - kDayMs, end - kDayMs)};
    if (end == kNoEnd || end <= kDayMs + kFrame) return {GetRange(span.begin, end)};
    const int end_of_evening = on_air_.of_others.empty() ? kNoEnd : kBehindAll;
    return {GetRange(kFrame, end - kDayMs), GetRange(span.begin, end_of_evening)};
  }

  /// `Count` for a time at which some job went on air.
  int CountOnAir(int time) const { return time < begin_ ? time + kDayMs : time; }

  /// The parts of a span in which viewers weren't given other jobs, or else its first moment.
  std::vector<TimeSpan> FindParts(TimeSpan span) const {
    const int begin = span.begin;
    std::vector<TimeSpan> parts;
    for (const auto& [from, to] : on_air_.of_others) {
      const TimeSpan other{CountOnAir(from), CountOnAir(to)};
      if (!other.Meets(span)) continue;
      if (span.begin < other.begin) parts.push_back({span.begin, other.begin});
      span.begin = other.end;
    }
    if (span.begin < span.end) parts.push_back(span);
    if (parts.empty()) parts.push_back({begin, begin + kFrame});
    return parts;
  }

  /// From when on no line is of today.
  int FindEnd() const { return begin_ > 0 ? begin_ + kDayMs : kNoEnd; }

  const CEngDoc& document_;
  CParagraph* first_paragraph_;
  TimesOnAir on_air_;
  int begin_ = 0;  ///< earlier times are those after midnight; 0 when all are of one day
};

/// Where viewers have no line with a time of the correction, they put it in front of the first
/// later one. After midnight that is one of the evening, at the top, and on another day one of the
/// days before. So a paragraph that was begun then goes with one above it, and with those between
/// them that are due themselves or stand behind all lines, since they may have none where they were
/// begun. Returns the first of them, or else the paragraph itself.
CParagraph* FindPlaceAmongLater(const CEngDoc& document, CParagraph& paragraph,
                                bool among_earlier_days) {
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  if (earlier_days && !earlier_days->IsBefore(paragraph)) return &paragraph;
  const LineTimes times(document, paragraph);
  if (times.CountStart(paragraph) < kDayMs && !among_earlier_days) return &paragraph;
  CParagraph* place = &paragraph;
  int text = 0;
  for (CParagraph* at = &paragraph; at != times.first_paragraph() && text < kFew;) {
    at = at->Previous();
    text += at->GetTextLength();
    if (!at->air().IsKnown() || !HasTimeForViewers(*at)) continue;
    place = at;
    if (!document.IsCorrected(*at) && !times.HasGoneOnBehindOtherJob(*at)) break;
  }
  return place;
}

/// Whether viewers have lines of other paragraphs with times in the range. That is so where the
/// clock was set back: by its time nobody can tell one line from the other.
bool HoldsOtherLines(const LineTimes& times, const CParagraph& first, const CParagraph& last,
                     const CParagraph* unsent, const TimeSpan& span) {
  for (const CParagraph* at = times.first_paragraph(); at; at = at->Next()) {
    if (at == &first) at = last.Next();
    if (!at || at == unsent) break;
    const int its_begin = times.CountStart(*at);
    if (!at->air().IsKnown() || its_begin == 0) continue;
    int its_end = at->Next() ? times.CountStart(*at->Next()) : its_begin;
    if (its_end < its_begin && at->GetUnitCount() > 0) {
      its_end = times.Count(at->GetUnit(at->GetUnitCount() - 1).time);
    }
    if (its_begin < span.end && std::max(its_begin, its_end - 1) >= span.begin) return true;
  }
  return false;
}

/// From when on viewers may have lines of today. All text of before was said earlier, unless it
/// ended at a later time of day.
int FindBeginOfDay(const CEngDoc& document, const LineTimes& times) {
  int begin = times.CountBegin();
  const CParagraph* const last = FindLastOfEarlierDays(document);
  // Strokes of today that have left no text may stand behind it.
  std::map<std::string, AirMark> today = GetChangesOfAirMark(document);
  if (HasGoneBackOnAir(document)) today.clear();
  for (const CParagraph* at = last ? &document.GetFirstParagraph() : nullptr; at; at = at->Next()) {
    for (const ParagraphUnit& unit : at->units().all()) {
      if (today.contains(IdentifyStroke(unit))) return begin;
      begin = std::max(begin, times.Count(unit.time) + kFrame);
    }
    if (at == last) break;
  }
  return begin;
}

/// The first paragraph that viewers have also takes the place of those above it that they had
/// today.
int FindTimeOfGone(const CEngDoc& document, const LineTimes& times, const CParagraph& paragraph,
                   const CParagraph* earlier_days) {
  const int begin = times.CountStart(paragraph);
  if (earlier_days && !earlier_days->IsBefore(paragraph)) return begin;
  for (const CParagraph* at = paragraph.Previous(); at; at = at->Previous()) {
    if (at->air().IsKnown()) return begin;
    if (at == earlier_days) break;
  }
  return std::min(begin, FindBeginOfDay(document, times));
}

/// From when the first paragraph was begun to the next one behind the last that viewers have.
std::vector<LinesOfViewers::Range> FindRanges(CEngDoc& document,
                                              const std::vector<CParagraph*>& paragraphs,
                                              const CParagraph* unsent) {
  const CParagraph& first = *paragraphs.front();
  const CParagraph& last = *paragraphs.back();
  const LineTimes times(document, first);
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  const bool is_of_earlier_day = earlier_days && !earlier_days->IsBefore(last);
  const CParagraph* next = last.Next();
  while (next && next != unsent && !next->air().IsKnown() && !is_of_earlier_day) {
    next = next->Next();
  }
  if (next == unsent) next = nullptr;
  TimeSpan span{FindTimeOfGone(document, times, first, earlier_days),
                next ? times.CountStart(*next) : kNoEnd};
  if (&last == earlier_days) span.end = times.GetSpan(last).end;
  // Viewers rather keep a line as it was than lose others, or get it twice.
  const bool has_times = span.begin >= kFrame && span.end >= kFrame;
  const bool is_empty = TimeBytes(MsToTimeBytes(span.begin)) == TimeBytes(MsToTimeBytes(span.end));
  const bool is_set_back = span.begin > span.end;
  if (!has_times || is_empty || is_set_back) return {};
  if (HoldsOtherLines(times, first, last, unsent, span)) return {};
  return times.Describe(document, span, paragraphs);
}

/// Whether viewers have a paragraph's lines among these, or on the wrong side of them.
bool IsInDisorder(const TimeSpan& span, const TimeSpan& lines, bool is_above) {
  return is_above ? span.end > lines.begin : lines.end > span.begin;
}

/// A stretch around a paragraph with all lines that viewers have of its time, and no others: what
/// stands above was begun earlier, and what stands below later. Where the clock was set back, it's
/// all that lies between two stretches with the same times, and both of these. Nothing when it has
/// more text than `most`.
std::optional<LinesOfViewers> FindStretch(CEngDoc& document, CParagraph& paragraph,
                                          const CParagraph* unsent, int most) {
  const LineTimes times(document, paragraph);
  CParagraph* first = &paragraph;
  CParagraph* last = &paragraph;
  TimeSpan span = times.GetSpan(paragraph);
  int text = paragraph.GetTextLength();
  for (bool grows = true; std::exchange(grows, false);) {
    for (CParagraph* at = times.first_paragraph(); at && at != unsent; at = at->Next()) {
      const bool is_above = at->IsBefore(*first);
      const bool is_outside = is_above || last->IsBefore(*at);
      if (!is_outside || !at->air().IsKnown() || !HasTimeForViewers(*at)) continue;
      if (!IsInDisorder(times.GetSpan(*at), span, is_above)) continue;
      CParagraph*& end = is_above ? first : last;
      while (end != at) {
        end = is_above ? end->Previous() : end->Next();
        if (end->air().IsKnown()) span.Add(times.GetSpan(*end));
        text += end->GetTextLength();
        if (text > most) return {};
      }
      grows = true;
    }
  }
  // Between this and what follows, viewers may still have lines that are gone.
  int next = kNoEnd;
  for (const CParagraph* at = last->Next(); at && at != unsent; at = at->Next()) {
    const int begin = times.CountStart(*at);
    if (at->air().IsKnown() && begin >= span.end) next = std::min(next, begin);
  }
  span.end = next;
  LinesOfViewers stretch{.paragraphs = {first}};
  while (stretch.paragraphs.back() != last) {
    stretch.paragraphs.push_back(stretch.paragraphs.back()->Next());
  }
  stretch.ranges = times.Describe(document, span, stretch.paragraphs);
  return stretch;
}

/// The ranges of single lines, for paragraphs of another day that have the same minutes as others:
/// each line begins with one of their strokes. The first one comes last, since what replaces them
/// all stands there. None if that line can't be told from another one.
std::vector<LinesOfViewers::Range> FindOwnLines(CEngDoc& document,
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
  const std::string first = get_range(StartTime(document, *paragraphs.front()));
  own.insert(first);
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (!at->air().IsKnown() || std::ranges::find(paragraphs, at) != paragraphs.end()) continue;
    for (const int start : GetAirLineStarts(document, *at)) {
      own.erase(get_range(LineTime(document, *at, start)));
    }
  }
  if (own.erase(first) == 0) return {};
  std::vector<LinesOfViewers::Range> ranges;
  for (const std::string& times : own) ranges.push_back({times, {}});
  ranges.push_back({first, paragraphs});
  return ranges;
}

}  // namespace

std::string TimeBytes(StrokeTime time) {
  time.hundredths = HundredthsToFrames(time.hundredths);
  return TimecodeText(time);
}

StrokeTime GetLineTime(const CDocHandle& start) {
  const CEngDoc& document = start.GetDocument();
  const CParagraph& paragraph = start.GetParagraph();
  const bool begins_paragraph = start.IsBeforeParagraphStart() || start.IsAtParagraphTextStart();
  const bool goes_on_today =
      FindStrokeOfToday(document, paragraph) > paragraph.FindTimedStroke(start.index());
  return begins_paragraph || goes_on_today ? StartTime(document, paragraph) : start.GetTime().time;
}

bool HasTimeForViewers(const CParagraph& paragraph) {
  return TimeBytesToMs(paragraph.GetTimeStamp().time) > 0;
}

LinesOfViewers FindLinesOfViewers(CEngDoc& document, CParagraph& paragraph,
                                  const CParagraph* unsent, bool always, const LinesOnAir& told) {
  CParagraph* const place = FindPlaceAmongLater(document, paragraph, told.HoldsEarlierDays());
  LinesOfViewers lines{.paragraphs = FindParagraphsOfOneTime(document, place, paragraph, told)};
  lines.ranges = FindRanges(document, lines.paragraphs, unsent);
  if (!lines.ranges.empty()) return lines;
  if (!HasTimeForViewers(paragraph)) return lines;
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  if (earlier_days && !earlier_days->IsBefore(paragraph)) {
    lines.ranges = FindOwnLines(document, lines.paragraphs);
    return lines;
  }
  const CParagraph* const next = lines.paragraphs.back()->Next();
  const bool has_end = !next || !next->air().IsKnown() || HasTimeForViewers(*next);
  if (!has_end && !always) return lines;
  // Text that was moved or typed may stand behind some of a later time.
  const int most = always ? std::numeric_limits<int>::max() : kFew;
  if (std::optional<LinesOfViewers> stretch = FindStretch(document, paragraph, unsent, most)) {
    stretch->holds_others = always;
    return *std::move(stretch);
  }
  return lines;
}

LinesOfViewers FindAllLines(CEngDoc& document, CParagraph& paragraph, const LinesOnAir& told) {
  const LineTimes times(document, paragraph);
  const int begin = FindBeginOfDay(document, times);
  if (begin == kNoEnd) return {};
  LinesOfViewers lines{.paragraphs = {&paragraph}};
  for (const auto& range : times.Describe(document, {begin, kNoEnd}, {})) {
    for (const auto& [from, to] :
         told.FindParts({range.times.substr(0, 4), range.times.substr(4)})) {
      lines.ranges.push_back({from + to, {}});
    }
  }
  return lines;
}

void CorrectBeginningOfDay(CEngDoc& document, const CParagraph& corrected) {
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  if (!earlier_days || earlier_days->IsBefore(corrected)) return;
  const CParagraph* next = corrected.Next();
  while (next && !next->air().IsKnown()) next = next->Next();
  if (!next || !earlier_days->IsBefore(*next)) return;
  const LineTimes times(document, corrected);
  TimeSpan span = times.GetSpan(*next);
  if (next->Next()) span.Add(times.GetSpan(*next->Next()));
  const CParagraph* at = earlier_days;
  while (at && !times.GetSpan(*at).Meets(span)) at = at->Previous();
  if (!at) document.AddCorrection(*next);
}

}  // namespace quorvex
