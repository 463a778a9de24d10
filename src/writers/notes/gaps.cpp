#include "writers/notes/gaps.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <span>
#include <tuple>

#include "core/time/clock.h"
#include "writers/notes/file_clock.h"
#include "writers/notes/note_doc.h"

namespace quorvex {
namespace {

using Strokes = std::vector<TimedStroke>;

constexpr int kNowhere = -1;
constexpr int kUsualStroke = 350;  ///< in ms

bool IsReadIn(const TimedStroke& stroke) { return stroke.stroke.flags & kReadIn; }
bool JoinsAtGap(const TimedStroke& stroke) {
  return (stroke.stroke.flags & kChosenMode) == kJoinsAtGap;
}
void MarkGap(TimedStroke& stroke, bool joins) {
  stroke.stroke.flags &= ~kChosenMode;
  stroke.stroke.flags |= joins ? kJoinsAtGap : kBehindGap;
}

/// Whether the job may lack strokes before this one. Before its first stroke, realtime didn't run.
bool IsBehindOpenGap(const Strokes& job, int index) {
  return index >= 0 && index < std::ssize(job) && !IsReadIn(job[index]) &&
         (index == 0 || IsBehindGap(job[index]));
}

/// How long the gap before a stroke was.
int GetGapLength(const Strokes& job, int behind) {
  return behind == 0 ? kDayMs / 2 : CountMsBetween(job[behind - 1], job[behind]);
}

/// Whether all of these strokes were written between two of the job, as their times say.
bool LieBefore(const Strokes& job, int behind, std::span<const TimedStroke> written) {
  const int until_end = CountMsBetween(written.front(), job[behind]);
  return until_end <= GetGapLength(job, behind) &&
         CountMsBetween(written.front(), written.back()) <= until_end;
}

// Reading a file --------------------------------------------------------------------------------

/// A part of a machine's file that a job has missed.
struct Missed {
  int begin;
  int end;
  int gap;            ///< the job's stroke behind it
  bool joins_before;  ///< is what followed the last stroke before the gap
  bool joins_behind;  ///< is what preceded the first one behind it
};

/// Which stroke of the job stands in each place of the file.
std::vector<int> FindInJob(const std::vector<int>& places, std::size_t count) {
  std::vector<int> in_job(count, kNowhere);
  for (int i = 0; i < std::ssize(places); ++i) {
    if (places[i] >= 0) in_job[places[i]] = i;
  }
  return in_job;
}

std::vector<Missed> FindMissed(const Strokes& job, const std::vector<int>& in_job,
                               const std::vector<bool>& left_out) {
  std::vector<Missed> all;
  const int count = static_cast<int>(left_out.size());
  for (int begin = 0, end = 0; begin < count; begin = end + 1) {
    for (end = begin; end < count && !left_out[end];) ++end;
    if (begin == end) continue;
    const int before = begin > 0 ? in_job[begin - 1] : kNowhere;
    const int behind = end < count ? in_job[end] : kNowhere;
    const int follows = before == kNowhere ? kNowhere : before + 1;
    const int gap = IsBehindOpenGap(job, behind) ? behind : follows;
    if (IsBehindOpenGap(job, gap)) all.push_back({begin, end, gap, gap == follows, gap == behind});
  }
  return all;
}

/// Spreads what was missed over the gap, or over one end of it, as the machine's times say. Without
/// them it was written at an even speed. What joins neither end stays where these times are.
void SetTimes(const Strokes& job, const Missed& missed, bool has_times, Strokes& file) {
  const int begin = missed.begin - missed.joins_before;
  const int end = missed.end - !missed.joins_behind;
  std::vector<int> since_begin;
  for (int i = begin; i <= end; ++i) {
    since_begin.push_back(has_times ? CountMsBetween(file[begin], file[i])
                                    : (i - begin) * kUsualStroke);
  }
  const int whole = std::max(since_begin.back(), 1);
  const int length = GetGapLength(job, missed.gap);
  const bool fills_it = missed.joins_before && missed.joins_behind;
  const int filled = fills_it ? length : std::min(whole, length);
  const TimedStroke& behind = job[missed.gap];
  const int until_end = missed.joins_behind ? filled : CountMsBetween(file[begin], behind);
  const int first = missed.joins_before ? 0 : length - until_end;
  const std::int32_t sound_before =
      missed.gap == 0 ? 0 : ShownElapsed(job[missed.gap - 1].milliseconds);
  const std::int64_t sound =
      std::max<std::int64_t>(std::int64_t{behind.milliseconds} - sound_before, 0);
  for (int i = missed.begin; i < missed.end; ++i) {
    const double part = std::min(1.0, 1.0 * since_begin[i - begin] / whole);
    const int since_gap = first + static_cast<int>(part * filled);
    const int ms = TimeBytesToMs(behind.time) - length + since_gap;
    file[i].time = MsToTimeBytes((ms + kDayMs) % kDayMs);
    file[i].milliseconds =
        sound_before + static_cast<std::int32_t>(sound * since_gap / std::max(length, 1));
  }
}

/// The job goes on with what was written behind its last stroke, which stands in this place. Its
/// clock and its sound have gone on, while the machine counts from the beginning of its file.
void GoOnBehind(const TimedStroke& last, int place, bool has_times,
                const std::vector<bool>& left_out, Strokes& file) {
  int since_last = 0;
  TimedStroke before = file[place];
  for (int i = place + 1; i < std::ssize(file) && !left_out[i]; ++i) {
    since_last += has_times ? CountMsBetween(before, file[i]) : kUsualStroke;
    before = file[i];
    file[i].stroke.flags = kKeptForJob;
    file[i].time = MsToTimeBytes((TimeBytesToMs(last.time) + since_last) % kDayMs);
    if (HasSound(last.milliseconds)) file[i].milliseconds = last.milliseconds + since_last;
  }
}

// Putting all in order --------------------------------------------------------------------------

/// Strokes that were read in one after the other, and where in the notes they belong.
struct Filling {
  int gap;        ///< the stroke behind it
  int until_end;  ///< of the gap, in ms
  int begin;
  int end;
};

/// Of several gaps at that time of day, on different days, it's most likely the shortest.
std::optional<Filling> FindGap(const Strokes& notes, int begin, int end) {
  std::optional<Filling> found;
  int shortest = kDayMs;
  for (int i = 0; i < begin; ++i) {
    const bool is_wanted =
        JoinsAtGap(notes[i]) ||
        (i > 0 && (JoinsAtGap(notes[begin]) ||
                   LieBefore(notes, i, std::span(notes).subspan(begin, end - begin))));
    if (!is_wanted || !IsBehindOpenGap(notes, i)) continue;
    const int length = GetGapLength(notes, i);
    const int until_end = CountMsBetween(notes[begin], notes[i]);
    if (until_end > length || length >= shortest) continue;
    shortest = length;
    found = {i, until_end, begin, end};
  }
  return found;
}

std::vector<Filling> FindFillings(const Strokes& notes) {
  std::vector<Filling> all;
  for (int i = 1, end = 0; i < std::ssize(notes); i = end) {
    end = i + 1;
    if (!IsReadIn(notes[i]) || !IsBehindGap(notes[i])) continue;
    const auto goes_on = [&](const TimedStroke& stroke) {
      return IsKeptForJob(stroke) ||
             (IsReadIn(stroke) && !IsBehindGap(stroke) && !(stroke.stroke.flags & kBeginsSitting));
    };
    while (end < std::ssize(notes) && goes_on(notes[end])) ++end;
    if (const auto filling = FindGap(notes, i, end)) all.push_back(*filling);
  }
  // Two files may fill the two ends of a gap.
  std::ranges::stable_sort(all, {}, [&](const Filling& each) {
    return std::tuple(each.gap, !JoinsAtGap(notes[each.begin]), -each.until_end);
  });
  return all;
}

/// Marks what stands where as if all had been heard.
void CloseGap(const Filling& filling, Strokes& notes) {
  const bool joins = JoinsAtGap(notes[filling.begin]);
  for (int i = filling.begin; i < filling.end; ++i) notes[i].stroke.flags = 0;
  TimedStroke& first = notes[filling.begin];
  TimedStroke& behind = notes[filling.gap];
  // Behind the end of a sitting, they are what follows it.
  first.stroke.flags = behind.stroke.flags & kBeginsSitting;
  behind.stroke.flags &= ~kBeginsSitting;
  if (filling.gap == 0) return;
  if (!joins) return MarkGap(first, false);
  // No pause has ended an outline there.
  notes[filling.gap - 1].stroke.flags &= ~kPauseFollows;
}

}  // namespace

void FitIntoGaps(CNoteDoc& job, const std::vector<int>& places, const std::vector<bool>& left_out,
                 Strokes& file) {
  Strokes strokes = job.ReadStrokes(0, static_cast<int>(places.size()));
  const auto change = [&](int index, std::uint8_t flags) {
    strokes[index].stroke.flags = flags;
    job.WriteStroke(index, strokes[index]);
  };
  const std::vector<Filling> fillings = FindFillings(strokes);  // as by a spare machine
  for (int i = 1; i < std::ssize(strokes); ++i) {
    const bool has_all = places[i - 1] >= 0 && places[i] == places[i - 1] + 1;
    if (!has_all || !IsBehindOpenGap(strokes, i)) continue;
    if (std::ranges::count(fillings, i, &Filling::gap) > 0) continue;
    change(i, strokes[i].stroke.flags & ~kChosenMode);
  }
  const bool has_times = HasOwnTimes(file);
  if (places.back() >= 0) GoOnBehind(strokes.back(), places.back(), has_times, left_out, file);
  for (const Missed& missed : FindMissed(strokes, FindInJob(places, file.size()), left_out)) {
    SetTimes(strokes, missed, has_times, file);
    // Behind a part of them that was read in before, the rest goes on.
    if (!IsKeptForJob(file[missed.begin])) MarkGap(file[missed.begin], missed.joins_before);
    if (missed.joins_behind) change(missed.gap, strokes[missed.gap].stroke.flags | kJoinsAtGap);
  }
}

void FitIntoGap(CNoteDoc& job, Strokes& file) {
  if (!HasOwnTimes(file)) return;
  Strokes strokes = job.ReadStrokes(0, job.GetStrokeCount());
  // The mark is gone where the job's own machine has shown that it has missed nothing. Late strokes
  // may have earlier times than those before them, which is no gap of a day.
  const auto may_be_gap = [&](int i) {
    constexpr std::uint8_t kElse = kReadIn | kBeginsSitting | kChosenMode;
    return IsBehindOpenGap(strokes, i) ||
           (!IsReadIn(strokes[i - 1]) && !(strokes[i].stroke.flags & kElse) &&
            GetGapLength(strokes, i) < kDayMs / 2);
  };
  std::vector<int> gaps;
  for (int i = 1; i < std::ssize(strokes); ++i) {
    if (may_be_gap(i) && LieBefore(strokes, i, file)) gaps.push_back(i);
  }
  if (gaps.size() != 1) return;  // or at that time of several days
  const int gap = gaps.front();
  SetTimes(strokes, {0, static_cast<int>(file.size()), gap, false, false}, true, file);
  MarkGap(file.front(), false);
  if (IsBehindGap(strokes[gap])) return;
  MarkGap(strokes[gap], false);
  job.WriteStroke(gap, strokes[gap]);
}

NotesInOrder PutIntoGaps(Strokes notes) {
  const std::vector<Filling> fillings = FindFillings(notes);
  std::vector<bool> is_moved(notes.size());
  for (const Filling& each : fillings) {
    CloseGap(each, notes);
    std::fill(is_moved.begin() + each.begin, is_moved.begin() + each.end, true);
  }
  for (const Filling& each : fillings) {
    if (JoinsAtGap(notes[each.gap])) notes[each.gap].stroke.flags &= ~kChosenMode;
  }
  NotesInOrder all{.places = std::vector<int>(notes.size())};
  const auto add = [&](int index) {
    all.places[index] = static_cast<int>(std::ssize(all.strokes));
    all.strokes.push_back(notes[index]);
  };
  auto next = fillings.begin();
  for (int i = 0; i < std::ssize(notes); ++i) {
    for (; next != fillings.end() && next->gap == i; ++next) {
      for (int k = next->begin; k < next->end; ++k) add(k);
    }
    if (!is_moved[i]) add(i);
  }
  return all;
}

void FillGaps(CNoteDoc& notes) {
  ReplaceStrokes(notes, PutIntoGaps(notes.ReadStrokes(0, notes.GetStrokeCount())).strokes);
}

bool ReplaceStrokes(CNoteDoc& notes, const Strokes& all) {
  const int count = notes.GetStrokeCount();
  const Strokes before = notes.ReadStrokes(0, count);
  const auto first = std::ranges::mismatch(before, all).in2 - all.begin();
  if (first == std::ssize(all)) return true;
  // Whatever happens meanwhile, each stroke is there at least once.
  if (!notes.AppendStrokes({all.begin() + first, all.end()})) {
    notes.TruncateStrokes(count);
    return false;
  }
  for (int i = static_cast<int>(first); i < std::ssize(all); ++i) {
    if (!notes.WriteStroke(i, all[i])) return false;
  }
  notes.TruncateStrokes(static_cast<int>(all.size()));
  return true;
}

}  // namespace quorvex
