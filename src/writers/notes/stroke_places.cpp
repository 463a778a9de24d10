#include "writers/notes/stroke_places.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <numeric>
#include <unordered_map>
#include <utility>

#include "core/time/clock.h"
#include "writers/writer_exchange.h"

namespace quorvex {
namespace {

using Strokes = std::vector<TimedStroke>;

constexpr int kLeast = kStrokesRemembered;  ///< fewer are alike by chance
constexpr int kNoPhrase = 100;              ///< are more than anybody says in the same words again
constexpr std::size_t kMostPlaces = 32;     ///< of the same strokes in a job; more are an exercise

/// Strokes that stand in the job as well as in the file.
struct Run {
  int in_job;
  int in_file;
  int count;
};

/// Whether there's a break in the job before the stroke with this index.
bool IsBreak(const Strokes& job, int index) {
  return index == 0 || index == std::ssize(job) || (job[index].stroke.flags & kBeginsSitting);
}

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
            std::vector<Run>& runs) {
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

std::vector<Run> FindRuns(const Strokes& job, const Strokes& file) {
  std::unordered_map<std::uint64_t, std::vector<int>> places;
  for (int i = 0; i + kLeast <= std::ssize(job); ++i) {
    std::vector<int>& alike = places[HashStrokes(job, i)];
    if (alike.size() < kMostPlaces) alike.push_back(i);
  }
  std::vector<Run> runs;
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
  Places(const Strokes& job, const Strokes& file)
      : job_(job), places_(job.size(), kNowhere), is_taken_(file.size()), begins_(job.size()) {
    std::iota(begins_.begin(), begins_.end(), 0);
    ends_ = begins_;
    std::vector<Run> runs = FindRuns(job, file);
    for (const Run& run : runs) {
      for (int i = run.in_job; i < run.in_job + run.count; ++i) {
        begins_[i] = std::min(begins_[i], run.in_job);
        ends_[i] = std::max(ends_[i], run.in_job + run.count);
      }
    }
    // The longest come first, so a phrase stays with the words around it.
    std::ranges::stable_sort(runs, std::greater(), &Run::count);
    for (const Run& run : runs) Take(run);
    for (int i = 1; i < std::ssize(job); ++i) {
      if (IsGap(i)) MoveGap(i, FindPause(i), file);
    }
  }

  /// Those that were found, in the order of the job.
  std::vector<int> GetFound() && {
    std::erase(places_, kNowhere);
    return std::move(places_);
  }

 private:
  static constexpr int kNowhere = -1;

  /// Each stroke stands in one place only, so what is left of a run may be in pieces.
  void Take(const Run& run) {
    const int apart = run.in_file - run.in_job;
    const int run_end = run.in_job + run.count;
    for (int first = run.in_job, end = first; first < run_end; first = ++end) {
      while (end < run_end && places_[end] == kNowhere && !is_taken_[end + apart]) ++end;
      if (end == first || !IsFromFile(first, end, apart)) continue;
      std::iota(places_.begin() + first, places_.begin() + end, first + apart);
      std::fill_n(is_taken_.begin() + first + apart, end - first, true);
    }
  }

  /// A phrase that is said every day has other words of the same sitting beside it. A few strokes
  /// only count as a sitting that the file has beside the same neighbour.
  bool IsFromFile(int first, int end, int apart) const {
    const bool begins = IsBreak(job_, first);
    const bool ends = IsBreak(job_, end);
    if (end - first >= kLeast) {
      return end - first >= kNoPhrase || ((begins || first - begins_[first - 1] >= kLeast) &&
                                          (ends || ends_[end] - end >= kLeast));
    }
    const bool goes_on = first > 0 && places_[first - 1] == first - 1 + apart;
    const bool is_followed = end < std::ssize(job_) && places_[end] == end + apart;
    return begins && ends && (goes_on || is_followed);
  }

  int GetPlace(int index) const {
    return index >= 0 && index < std::ssize(places_) ? places_[index] : kNowhere;
  }

  /// Whether the computer has missed strokes before this one, or has heard others. A single stroke
  /// that differs is no gap.
  bool IsGap(int index) const {
    const auto is_next = [this](int before, int next) {
      return GetPlace(before) != kNowhere && GetPlace(next) == GetPlace(before) + next - before;
    };
    const bool is_known = GetPlace(index - 1) != kNowhere || GetPlace(index) != kNowhere;
    return is_known && !IsBreak(job_, index) && !is_next(index - 1, index) &&
           !is_next(index - 1, index + 1) && !is_next(index - 2, index);
  }

  /// The stretches around a gap may begin or end alike. The pause tells where it is.
  int FindPause(int gap) const {
    constexpr int kMostAlike = 8;
    int longest = 5000;
    int found = gap;
    const int last = std::min(gap + kMostAlike, static_cast<int>(job_.size()) - 1);
    for (int i = std::max(gap - kMostAlike, 1); i <= last; ++i) {
      const int pause = TimeBytesToMs(job_[i].time) - TimeBytesToMs(job_[i - 1].time);
      if (pause > longest) longest = pause, found = i;
    }
    return found;
  }

  /// Gives the strokes between two places to the other side of the gap. Those that the file doesn't
  /// have there are rather read twice than lost.
  void MoveGap(int from, int to, const Strokes& file) {
    const int step = to < from ? -1 : 1;
    for (int i = to < from ? from - 1 : from; i != (to < from ? to - 1 : to); i += step) {
      if (places_[i] != kNowhere) is_taken_[places_[i]] = false;
      const int beside = GetPlace(i - step);
      const int place = beside == kNowhere ? kNowhere : beside + step;
      const bool is_there = place >= 0 && place < std::ssize(file) && !is_taken_[place] &&
                            file[place].stroke.keys == job_[i].stroke.keys;
      places_[i] = is_there ? place : kNowhere;
      if (is_there) is_taken_[place] = true;
    }
  }

  const Strokes& job_;
  std::vector<int> places_;
  std::vector<bool> is_taken_;
  std::vector<int> begins_;  ///< of the longest run around each stroke of the job
  std::vector<int> ends_;
};

}  // namespace

std::vector<int> FindPlaces(const std::vector<TimedStroke>& job,
                            const std::vector<TimedStroke>& file) {
  return Places(job, file).GetFound();
}

}  // namespace quorvex
