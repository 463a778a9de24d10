#pragma once

#include <filesystem>
#include <vector>

#include "core/steno/steno.h"
#include "writers/notes/stroke_places.h"

namespace quorvex {

/// Whether a stroke of a machine's file comes so late that another sitting begins with it. To be
/// called for files with times.
bool FollowsLongPause(const std::vector<TimedStroke>& file, int index);

/// Finds out where a machine's file goes on with something else than a job. `places` says where the
/// job's strokes stand there, and the notes of other jobs may lie beside `notes`.
class LaterSittings {
 public:
  LaterSittings(const std::vector<TimedStroke>& job, const StrokePlaces& places,
                const std::vector<TimedStroke>& file, const std::filesystem::path& notes);

  /// The first stroke from this one on that begins another job or follows a long pause.
  int FindNext(int index) const;

 private:
  bool BeginsOther(int index) const;
  bool WereWrittenTogether(const TimedStroke& live, const TimedStroke& stored) const;

  std::vector<TimedStroke> file_;
  bool has_times_;
  int ahead_ = 0;  ///< of the computer's clock, in ms
  std::vector<std::vector<TimedStroke>> other_jobs_;  ///< their first strokes
};

}  // namespace quorvex
