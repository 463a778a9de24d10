#pragma once

#include <optional>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

/// Strokes that stand in a job as well as in a machine's file.
struct SharedRun {
  int in_job;
  int in_file;
  int count;
};

/// How long after another a stroke was written, also over midnight.
int CountMsBetween(const TimedStroke& before, const TimedStroke& next);

/// Whether a machine's file has times. Strokes without one get it when they are read, much faster
/// than anybody writes.
bool HasOwnTimes(const std::vector<TimedStroke>& file);

/// Tells strokes by their times, if the machine has kept any. Its clock may be hours off.
class FileClock {
 public:
  static constexpr int kTolerance = 3000;  ///< some machines only keep every other second

  FileClock(const std::vector<TimedStroke>& job, const std::vector<TimedStroke>& file,
            const std::vector<SharedRun>& runs);

  bool HasTimes() const { return ahead_.has_value(); }
  /// How far apart the times of both are, in ms.
  int CountMsApart(int in_job, int in_file) const;
  /// Whether both were written at the same time. False without times.
  bool IsSame(int in_job, int in_file) const {
    return HasTimes() && CountMsApart(in_job, in_file) <= kTolerance;
  }
  bool IsSame(const SharedRun& run) const;

 private:
  const std::vector<TimedStroke>& job_;
  const std::vector<TimedStroke>& file_;
  std::optional<int> ahead_;  ///< of the computer's clock, in ms
};

}  // namespace quorvex
