#include "writers/notes/file_clock.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <unordered_map>

#include "core/time/clock.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

constexpr int kFrame = 40;  ///< to which notes round

/// The shorter way round the clock.
int CountMsAhead(const TimedStroke& one, const TimedStroke& other) {
  const int ms = CountMsBetween(one, other);
  return ms > kDayMs / 2 ? ms - kDayMs : ms;
}

}  // namespace

int CountMsBetween(const TimedStroke& before, const TimedStroke& next) {
  return (TimeBytesToMs(next.time) - TimeBytesToMs(before.time) + kDayMs) % kDayMs;
}

bool HasOwnTimes(const std::vector<TimedStroke>& file) {
  constexpr int kFastest = 120;
  std::int64_t all = 0;
  for (std::size_t i = 1; i < file.size(); ++i) {
    all += std::max(CountMsAhead(file[i - 1], file[i]), 0);
  }
  return all > kFastest * std::ssize(file);
}

/// Most strokes that both have tell how far the clocks are apart. Those that were read in before
/// have the machine's own time.
FileClock::FileClock(const std::vector<TimedStroke>& job, const std::vector<TimedStroke>& file,
                     const std::vector<SharedRun>& runs)
    : job_(job), file_(file) {
  if (runs.empty() || !HasOwnTimes(file)) return;
  std::unordered_map<int, int> votes;
  int all = 0;
  int most = 0;
  ahead_ = 0;
  for (const SharedRun& run : runs) {
    for (int i = 0; i < run.count; i += 8) {
      const TimedStroke& stroke = job[run.in_job + i];
      if (stroke.stroke.flags & kReadIn) continue;
      const int ahead = CountMsAhead(stroke, file[run.in_file + i]);
      const int count = ++votes[ahead / kTolerance];
      if (count > most) most = count, ahead_ = ahead;
      ++all;
    }
  }
  if (most * 4 < all) ahead_.reset();
}

int FileClock::CountMsApart(int in_job, int in_file) const {
  const int ahead = CountMsAhead(job_[in_job], file_[in_file]);
  return std::abs(ahead) <= kFrame ? 0 : std::abs(ahead - ahead_.value_or(0));
}

bool FileClock::IsSame(const SharedRun& run) const {
  const int middle = run.count / 2;
  return IsSame(run.in_job + middle, run.in_file + middle);
}

}  // namespace quorvex
