#include "writers/notes/gaps.h"

#include <algorithm>
#include <cstdint>
#include <optional>

#include "core/time/clock.h"
#include "writers/notes/file_clock.h"
#include "writers/notes/note_doc.h"

namespace quorvex {
namespace {

using Strokes = std::vector<TimedStroke>;

int CountMsBetween(const TimedStroke& before, const TimedStroke& next) {
  return (TimeBytesToMs(next.time) - TimeBytesToMs(before.time) + kDayMs) % kDayMs;
}

bool IsReadIn(const TimedStroke& stroke) { return stroke.stroke.flags & kReadIn; }

/// A job's strokes on both sides of a gap, and where they stand in the file.
struct Gap {
  TimedStroke before;
  TimedStroke behind;
  int place_before;
  int place_behind;
};

/// Spreads what was missed over the gap as the machine's times say, or else evenly.
void SetTimes(const Gap& gap, bool has_times, Strokes& file) {
  const int begin = gap.place_before;
  const int whole = has_times ? CountMsBetween(file[begin], file[gap.place_behind]) : 0;
  const int length = CountMsBetween(gap.before, gap.behind);
  const std::int64_t sound =
      std::max<std::int64_t>(std::int64_t{gap.behind.milliseconds} - gap.before.milliseconds, 0);
  const TimedStroke first = file[begin];
  for (int i = begin + 1; i < gap.place_behind; ++i) {
    const double part = whole > 0 ? std::min(1.0, 1.0 * CountMsBetween(first, file[i]) / whole)
                                  : 1.0 * (i - begin) / (gap.place_behind - begin);
    const int ms = TimeBytesToMs(gap.before.time) + static_cast<int>(part * length);
    file[i].time = MsToTimeBytes(ms % kDayMs);
    file[i].milliseconds =
        gap.before.milliseconds + static_cast<std::int32_t>(part * static_cast<double>(sound));
  }
}

/// The stroke behind the gap that the one with this index begins to fill.
std::optional<int> FindGap(const Strokes& notes, int filling) {
  for (int i = 1; i < filling; ++i) {
    const bool is_gap = IsBehindGap(notes[i]) && !IsReadIn(notes[i]);
    if (is_gap &&
        CountMsBetween(notes[i - 1], notes[filling]) <= CountMsBetween(notes[i - 1], notes[i])) {
      return i;
    }
  }
  return {};
}

}  // namespace

void FitIntoGaps(CNoteDoc& job, const std::vector<int>& places, const std::vector<bool>& left_out,
                 Strokes& file) {
  const bool has_times = HasOwnTimes(file);
  Gap gap{};
  for (int i = 1; i < std::ssize(places); ++i) {
    if (!job.ReadStroke(i, gap.behind) || !IsBehindGap(gap.behind) || IsReadIn(gap.behind)) {
      continue;
    }
    gap.place_before = places[i - 1];
    gap.place_behind = places[i];
    if (gap.place_before < 0 || gap.place_behind <= gap.place_before) continue;
    const auto first = left_out.begin() + gap.place_before;
    const auto end = left_out.begin() + gap.place_behind;
    if (!*first || !*end || std::find(first + 1, end, true) != end) continue;
    if (first + 1 == end) {
      gap.behind.stroke.flags &= ~kChosenMode;
      job.WriteStroke(i, gap.behind);
    } else if (job.ReadStroke(i - 1, gap.before)) {
      SetTimes(gap, has_times, file);
      file[gap.place_before + 1].stroke.flags |= kBehindGap;
    }
  }
}

void FillGaps(CNoteDoc& notes) {
  Strokes all = notes.ReadStrokes(0, notes.GetStrokeCount());
  std::optional<int> first_changed;
  for (int i = 1; i < std::ssize(all); ++i) {
    if (!IsReadIn(all[i]) || !IsBehindGap(all[i])) continue;
    const std::optional<int> gap = FindGap(all, i);
    if (!gap) continue;
    int end = i + 1;
    const auto goes_on = [&](const TimedStroke& stroke) {
      return IsReadIn(stroke) && !IsBehindGap(stroke) && !(stroke.stroke.flags & kBeginsSitting);
    };
    while (end < std::ssize(all) && goes_on(all[end])) ++end;
    for (int k = i; k < end; ++k) all[k].stroke.flags = 0;
    // Behind the end of a sitting, they are what follows it.
    all[i].stroke.flags = all[*gap].stroke.flags & kBeginsSitting;
    all[*gap].stroke.flags &= ~(kChosenMode | kBeginsSitting);
    // No pause has ended an outline there.
    all[*gap - 1].stroke.flags &= ~kPauseFollows;
    std::rotate(all.begin() + *gap, all.begin() + i, all.begin() + end);
    first_changed = std::min(first_changed.value_or(*gap - 1), *gap - 1);
    i = end - 1;
  }
  if (!first_changed) return;
  // Whatever happens meanwhile, each stroke is there at least once.
  const int count = static_cast<int>(all.size());
  const Strokes changed(all.begin() + *first_changed, all.end());
  if (!notes.AppendStrokes(changed)) return notes.TruncateStrokes(count);
  for (int i = *first_changed; i < count; ++i) {
    if (!notes.WriteStroke(i, all[i])) return;
  }
  notes.TruncateStrokes(count);
}

}  // namespace quorvex
