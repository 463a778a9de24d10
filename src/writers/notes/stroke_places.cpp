#include "writers/notes/stroke_places.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <functional>
#include <map>
#include <numeric>
#include <set>
#include <unordered_map>
#include <utility>

#include "core/time/clock.h"
#include "writers/notes/file_clock.h"
#include "writers/notes/stroke_alignment.h"
#include "writers/notes/stroke_file.h"
#include "writers/writer_exchange.h"

namespace quorvex {
namespace {

using Strokes = std::vector<TimedStroke>;

constexpr int kNowhere = -1;
constexpr int kLeast = kStrokesRemembered;  ///< fewer are alike by chance
constexpr int kNoPhrase = 100;              ///< are more than anybody says in the same words again
constexpr std::size_t kMostPlaces = 32;     ///< of the same strokes in a job; more are an exercise

std::uint64_t HashStrokes(const Strokes& strokes, int first) {
  std::uint64_t hash = 0;
  for (int i = first; i < first + kLeast; ++i) {
    hash = hash * 31 + std::hash<StenoKeys>()(strokes[i].stroke.keys);
  }
  return hash;
}

/// Adds the whole run around a stroke, and returns its end in the file. Each sitting is a run of
/// its own: others begin and end with the same strokes, and belong elsewhere.
int AddRuns(const Strokes& job, const Strokes& file, int in_job, int in_file,
            std::vector<SharedRun>& runs) {
  const int apart = in_file - in_job;
  const auto is_same = [&](int i) {
    return i >= 0 && i < std::ssize(job) && i + apart >= 0 && i + apart < std::ssize(file) &&
           job[i].stroke.keys == file[i + apart].stroke.keys;
  };
  int first = in_job;
  while (is_same(first - 1)) --first;
  int end = first;
  while (is_same(end)) {
    ++end;
    if (is_same(end) && !IsBreak(job, end)) continue;
    runs.push_back({first, first + apart, end - first});
    first = end;
  }
  return end + apart;
}

std::vector<SharedRun> FindRuns(const Strokes& job, const Strokes& file) {
  std::unordered_map<std::uint64_t, std::vector<int>> places;
  for (int i = 0; i + kLeast <= std::ssize(job); ++i) {
    std::vector<int>& alike = places[HashStrokes(job, i)];
    if (alike.size() < kMostPlaces) alike.push_back(i);
  }
  std::vector<SharedRun> runs;
  for (int i = 0; i + kLeast <= std::ssize(file);) {
    int next = i + 1;
    if (const auto found = places.find(HashStrokes(file, i)); found != places.end()) {
      for (const int place : found->second) {
        // Behind its last whole stretch of `kLeast` strokes, which others may overlap.
        next = std::max(next, AddRuns(job, file, place, i, runs) - kLeast + 1);
      }
    }
    i = next;
  }
  return runs;
}

/// Finds out where each stroke of the job stands in the file.
class Places {
 public:
  /// What was read in before and what was live may claim the same place. `read_in_first` decides.
  Places(const Strokes& job, const Strokes& file, bool read_in_first)
      : Places(job, file, FindRuns(job, file), read_in_first) {}

  StrokePlaces GetFound() const {
    StrokePlaces found{.of_job = places_};
    for (int i = 0; i < std::ssize(places_); ++i) {
      if (places_[i] != kNowhere)
        (is_doubtful_[i] ? found.doubtful : found.known).push_back(places_[i]);
    }
    return found;
  }

 private:
  static constexpr int kMostAlike = 32;  ///< around a gap

  Places(const Strokes& job, const Strokes& file, std::vector<SharedRun> runs, bool read_in_first)
      : job_(job),
        file_(file),
        clock_(job, file, runs),
        places_(job.size(), kNowhere),
        is_taken_(file.size()),
        is_doubtful_(job.size()),
        begins_(job.size()) {
    std::iota(begins_.begin(), begins_.end(), 0);
    ends_ = begins_;
    for (const SharedRun& run : runs) {
      for (int i = run.in_job; i < run.in_job + run.count; ++i) {
        begins_[i] = std::min(begins_[i], run.in_job);
        ends_[i] = std::max(ends_[i], run.in_job + run.count);
      }
    }
    // The longest come first, so a phrase stays with the words around it.
    std::ranges::stable_sort(runs, std::greater(), [this](const SharedRun& run) {
      return std::pair(clock_.IsSame(run), run.count);
    });
    for (int pass = 0; pass < 2; ++pass) {
      for (const SharedRun& run : runs) Take(run);
      // What was read in before can then be found as a whole.
      for (int i = 0; i <= std::ssize(job_); ++i) MoveGap(i);
    }
    if (read_in_first) FillHoles(false);
    PlaceTheRest();
    // A clock may have been set.
    uses_clock_ = false;
    FillHoles(true);
  }

  /// Each stroke stands in one place only, so what is left of a run may be in pieces.
  void Take(const SharedRun& run) {
    const int apart = run.in_file - run.in_job;
    const int run_end = run.in_job + run.count;
    const bool has_time = clock_.IsSame(run);
    const auto may_be = [&](int i) {
      return places_[i] == kNowhere && !is_taken_[i + apart] &&
             (!has_time || clock_.IsSame(i, i + apart));
    };
    for (int first = run.in_job, end = first; first < run_end; first = ++end) {
      while (end < run_end && may_be(end)) ++end;
      const auto [from, to] = has_time ? std::pair(first, end) : FindPartOfFile(run, first, end);
      if (to - from < kLeast) continue;
      std::iota(places_.begin() + from, places_.begin() + to, from + apart);
      std::fill_n(is_taken_.begin() + from + apart, to - from, true);
    }
  }

  /// Whether nothing that was heard goes on over this place.
  bool IsEnd(int index) const { return IsBreak(job_, index) || IsBehindGap(job_[index]); }
  /// A phrase that is said every day has other words of the same sitting beside it. Beyond a gap, a
  /// stroke or two may be the same by chance, however many follow. So another run may have taken
  /// the first or last strokes of this one, which is no less a whole sitting.
  std::pair<int, int> FindPartOfFile(const SharedRun& run, int first, int end) const {
    const int run_end = run.in_job + run.count;
    const bool begins_there = IsEnd(first) || first - begins_[first - 1] >= kLeast ||
                              (IsEnd(run.in_job) && first - run.in_job < kLeast);
    const bool ends_there =
        IsEnd(end) || ends_[end] - end >= kLeast || (IsEnd(run_end) && run_end - end < kLeast);
    int from = first;
    int to = end;
    while (!begins_there && from < to && !IsEnd(from)) ++from;
    while (!ends_there && from < to && !IsEnd(to)) --to;
    if (end - first < kNoPhrase) return {from, to};
    return {from - first < kLeast ? from : first, end - to < kLeast ? to : end};
  }

  // A few strokes in a row --------------------------------------------------------------------

  /// What was read in from the machine before were all strokes between others. In the end, parts of
  /// a sitting may be left for which there's only one place.
  void FillHoles(bool with_parts) {
    std::vector<std::pair<int, int>> holes;
    for (int first = 0, end = 0; first < std::ssize(file_); first = end + 1) {
      for (end = first; end < std::ssize(file_) && !is_taken_[end];) ++end;
      if (end > first) holes.emplace_back(first, end - first);
    }
    for (int first = 0, end = 0; first < std::ssize(job_); first = end) {
      const bool is_known = places_[first] != kNowhere;
      for (end = first + 1; !IsBreak(job_, end) && (places_[end] != kNowhere) == is_known;) ++end;
      if (is_known || !(with_parts || (IsBreak(job_, first) && IsBreak(job_, end)))) continue;
      const auto hole = std::ranges::find_if(holes, [&](const auto& place) {
        if (place.second != end - first) return false;
        int i = first;
        while (i < end && Doubt(i, place.first + i - first) != kOtherStroke) ++i;
        return i == end;
      });
      if (hole == holes.end()) continue;
      std::iota(places_.begin() + first, places_.begin() + end, hole->first);
      std::fill_n(is_taken_.begin() + hole->first, end - first, true);
    }
  }

  float Doubt(int in_job, int in_file) const {
    if (is_taken_[in_file] || job_[in_job].stroke.keys != file_[in_file].stroke.keys) {
      return kOtherStroke;
    }
    if (!uses_clock_) return 0;
    const int ms_apart = clock_.CountMsApart(in_job, in_file);
    if (ms_apart > FileClock::kTolerance && places_[in_job] != in_file) return kOtherStroke;
    return static_cast<float>(ms_apart) / 1000;
  }

  void PlaceTheRest() {
    int last = kNowhere;  // of all strokes before
    for (int i = 0, end = 0; i < std::ssize(job_); i = std::max(end, i + 1)) {
      for (end = i; end < std::ssize(job_) && places_[end] == kNowhere;) ++end;
      if (end > i && !Place(i, end, last) && !PlaceParts(i, end, last)) GiveBackAlike(i, end);
      if (end > i && places_[i] != kNowhere) FillHoles(false);
      for (int k = i; k < std::max(end, i + 1); ++k) last = std::max(last, places_[k]);
    }
  }

  /// Some sittings of a stretch may be another machine's.
  bool PlaceParts(int first, int end, int last) {
    bool is_any = false;
    for (int part = first, part_end = first; part < end; part = part_end) {
      for (part_end = part + 1; part_end < end && !IsBreak(job_, part_end);) ++part_end;
      if (part_end - part == end - first || !Place(part, part_end, last)) continue;
      last = std::max(last, places_[part_end - 1]);
      is_any = true;
    }
    return is_any;
  }

  /// Words that the file lacks may begin or end like those beside the known ones. The pause tells
  /// where they do: rather too many are read than too few.
  void GiveBackAlike(int first, int end) {
    for (int i = FindPause(first, -1); i < first; ++i) GiveBack(i);
    for (int i = FindPause(end, 1) - 1; i >= end; --i) GiveBack(i);
  }

  /// Before which stroke around this one somebody has paused longest.
  int FindPause(int from, int step) const {
    constexpr int kMostAlike = 8;
    int longest = 5000;
    int found = from;
    for (int i = from; std::abs(i - from) <= kMostAlike && !IsBreak(job_, i); i += step) {
      const int pause = TimeBytesToMs(job_[i].time) - TimeBytesToMs(job_[i - 1].time);
      if (pause > longest) longest = pause, found = i;
    }
    return found;
  }

  void GiveBack(int index) {
    if (places_[index] != kNowhere) is_taken_[places_[index]] = false;
    places_[index] = kNowhere;
  }

  /// Whether the computer has missed strokes before this one, or has heard others.
  bool IsGap(int index) const {
    return !IsBreak(job_, index) && places_[index - 1] != kNowhere && places_[index] != kNowhere &&
           places_[index] > places_[index - 1] + 1;
  }

  /// Places strokes of which nothing is known yet, together with those beside them: the stretches
  /// around a gap may begin or end alike.
  bool Place(int first, int end, int last) {
    Stretch around{.first = first, .end = end, .behind = last, .before = 0};
    if (!IsBreak(job_, first)) around.first = FindKnownBegin(first);
    if (!IsBreak(job_, end)) around.end = FindKnownEnd(end);
    if (around.first < first) around.behind = places_[around.first] - 1;
    if (around.end > end) {
      around.before = places_[around.end - 1] + 1;
      if (around.behind >= around.before) around.behind = kNowhere;
      return Align(around, first, end);
    }
    // Later strokes of the job were written later, but not those that were read in.
    const auto next = std::find_if(places_.begin() + end, places_.end(),
                                   [&](int place) { return place > around.behind; });
    const int file_end = static_cast<int>(file_.size());
    around.before = next == places_.end() ? file_end : *next;
    if (Align(around, first, end)) return true;
    return std::exchange(around.before, file_end) != file_end && Align(around, first, end);
  }

  /// The strokes around a gap may be alike, and so may those before or behind a sitting and its
  /// own.
  void MoveGap(int index) {
    if (IsGap(index)) return void(Place(index, index, kNowhere));
    if (IsBreak(job_, index)) MoveEnds(index);
  }

  void MoveEnds(int sitting) {
    const int begin = FindKnownBegin(sitting);
    if (begin < sitting) {
      const auto free = is_taken_.begin() + places_[sitting - 1] + 1;
      const auto end = std::find(free, is_taken_.end(), true);
      const Stretch last{begin, sitting, places_[begin] - 1,
                         static_cast<int>(end - is_taken_.begin())};
      if (end != free) Align(last, sitting, sitting);
    }
    const int end = FindKnownEnd(sitting);
    if (end > sitting) {
      int behind = places_[sitting] - 1;
      while (behind >= 0 && !is_taken_[behind]) --behind;
      const Stretch first{sitting, end, behind, places_[end - 1] + 1};
      if (behind < places_[sitting] - 1) Align(first, sitting, sitting);
    }
  }

  /// The strokes of a sitting before or behind an index that follow each other in the file, too.
  /// Few of them can be like others.
  int FindKnownBegin(int end) const {
    int first = end;
    while (first > 0 && end - first < kMostAlike && places_[first - 1] != kNowhere &&
           (first == end || (!IsBreak(job_, first) && places_[first] == places_[first - 1] + 1))) {
      --first;
    }
    return first;
  }
  int FindKnownEnd(int first) const {
    int end = first;
    while (end < std::ssize(job_) && end - first < kMostAlike && places_[end] != kNowhere &&
           (end == first || (!IsBreak(job_, end) && places_[end] == places_[end - 1] + 1))) {
      ++end;
    }
    return end;
  }

  /// Those from `first` to `end` had no place before.
  bool Align(const Stretch& around, int first, int end) {
    const std::vector<int> before(places_.begin() + around.first, places_.begin() + around.end);
    Mark(before, false);
    const std::vector<int> found =
        AlignStrokes(job_, around, std::bind_front(&Places::Doubt, this));
    const bool is_placed = !found.empty() && (first == end || HasTimeForGaps(around, found));
    const std::vector<int>& places = is_placed ? found : before;
    std::ranges::copy(places, places_.begin() + around.first);
    Mark(places, true);
    if (is_placed && first < end && !clock_.HasTimes()) {
      const bool is_doubtful = !FillsHole(first, end) && !HaveSameTimes(first, end);
      std::fill(is_doubtful_.begin() + first, is_doubtful_.begin() + end, is_doubtful);
    }
    return is_placed;
  }

  /// Whether what was missed can have been written in the pauses of the job. If the file has times,
  /// these tell how long it took.
  bool HasTimeForGaps(const Stretch& around, const std::vector<int>& places) const {
    for (int i = 1; i < std::ssize(places); ++i) {
      const int index = around.first + i;
      const int missed = places[i] - places[i - 1] - 1;
      if (!HasTimeFor(job_, index, missed)) return false;
      if (missed == 0 || !has_own_times_ || IsBreak(job_, index)) continue;
      const int pause = CountMsBetween(job_[index - 1], job_[index]);
      const int pause_in_file = CountMsBetween(file_[places[i - 1]], file_[places[i]]);
      if (std::abs(pause - pause_in_file) > FileClock::kTolerance) return false;
    }
    return true;
  }

  void Mark(const std::vector<int>& places, bool taken) {
    for (const int place : places) {
      if (place != kNowhere) is_taken_[place] = taken;
    }
  }

  /// Whether nothing was missed around these strokes.
  bool FillsHole(int first, int end) const {
    const int place = places_[first];
    const int place_end = place + end - first;
    return places_[end - 1] + 1 == place_end && (place == 0 || is_taken_[place - 1]) &&
           (place_end == std::ssize(file_) || is_taken_[place_end]);
  }

  /// Whether these few, which can't tell how far the clocks are apart, show that both go right.
  bool HaveSameTimes(int first, int end) const {
    for (int i = first; i < end; ++i) {
      if (clock_.CountMsApart(i, places_[i]) > FileClock::kTolerance) return false;
    }
    return has_own_times_;
  }

  const Strokes& job_;
  const Strokes& file_;
  const FileClock clock_;
  const bool has_own_times_ = HasOwnTimes(file_);
  bool uses_clock_ = clock_.HasTimes();
  std::vector<int> places_;
  std::vector<bool> is_taken_;
  std::vector<bool> is_doubtful_;
  std::vector<int> begins_;  ///< of the longest run around each stroke of the job
  std::vector<int> ends_;
};

// A job's own notes -------------------------------------------------------------------------------

/// For each stroke of the job, the one that the file has with the same keys and time. What was
/// moved or copied within the job is found, too, so several may have the same place.
StrokePlaces FindByTime(const Strokes& job, const Strokes& file) {
  const auto identify = [](const TimedStroke& stroke) {
    StrokeTime time = stroke.time;
    time.hundredths = HundredthsToFrames(time.hundredths);
    return std::pair(time, stroke.stroke.keys);
  };
  std::map<std::pair<StrokeTime, StenoKeys>, int> in_file;
  for (int i = 0; i < std::ssize(file); ++i) {
    if (file[i].time != StrokeTime()) in_file.try_emplace(identify(file[i]), i);
  }
  std::set<std::pair<StrokeTime, StenoKeys>> in_job;
  for (const TimedStroke& stroke : job) in_job.insert(identify(stroke));
  // Files of other systems only have the time of an outline's first stroke, and lack those that
  // were taken back within it.
  const auto find_in_outline = [&](int place, const StenoKeys& keys) {
    const auto next =
        std::find_if(file.begin() + place + 1, file.end(), [&](const TimedStroke& stroke) {
          return stroke.stroke.keys == keys || in_job.contains(identify(stroke));
        });
    const bool is_there = next != file.end() && next->stroke.keys == keys;
    return is_there ? static_cast<int>(next - file.begin()) : kNowhere;
  };
  StrokePlaces found;
  std::vector<bool> is_taken(file.size());
  for (int i = 0, place = kNowhere; i < std::ssize(job); ++i) {
    const StenoKeys& keys = job[i].stroke.keys;
    const bool is_in_outline =
        place != kNowhere && identify(job[i]).first == identify(job[i - 1]).first;
    const auto same = in_file.find(identify(job[i]));
    if (is_in_outline && place + 1 < std::ssize(file) && file[place + 1].stroke.keys == keys) {
      ++place;
    } else if (same != in_file.end()) {
      place = same->second;
    } else {
      place = is_in_outline ? find_in_outline(place, keys) : kNowhere;
    }
    found.of_job.push_back(place);
    if (place == kNowhere || is_taken[place]) continue;
    found.known.push_back(place);
    is_taken[place] = true;
  }
  return found;
}

}  // namespace

StrokePlaces FindPlaces(const std::vector<TimedStroke>& job, const std::vector<TimedStroke>& file) {
  const auto count = [&job](const StrokePlaces& found) {
    return std::ssize(job) - std::ranges::count(found.of_job, kNowhere);
  };
  StrokePlaces best = FindByTime(job, file);
  // On other days, some strokes have the same time by chance.
  if (2 * count(best) < std::ssize(job)) best = {.of_job = std::vector(job.size(), kNowhere)};
  for (const bool read_in_first : {true, false}) {
    if (count(best) == std::ssize(job)) break;
    StrokePlaces found = Places(job, file, read_in_first).GetFound();
    if (count(found) > count(best)) best = std::move(found);
  }
  return best;
}

}  // namespace quorvex
