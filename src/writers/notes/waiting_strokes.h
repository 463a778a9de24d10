#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

class CNoteDoc;
class StrokeFile;

/// Strokes that wait in the writer while the user is asked what to do with a transcript: its notes
/// don't take them yet. So that a crash costs none of them, they stand in a file beside the notes.
/// It goes with this object, unless that leaves it there.
class WaitingStrokes {
 public:
  /// `go_on`: they follow the last stroke of an interrupted job. Otherwise a sitting begins.
  explicit WaitingStrokes(const std::filesystem::path& notes, bool go_on = false);
  ~WaitingStrokes();
  WaitingStrokes(const WaitingStrokes&) = delete;
  WaitingStrokes& operator=(const WaitingStrokes&) = delete;

  void Add(const TimedStroke& stroke);
  /// Leaves the strokes for the notes, which take them when they are opened next.
  void Leave();

 private:
  std::filesystem::path path_;
  bool begins_sitting_;               ///< with the next one
  std::unique_ptr<StrokeFile> file_;  ///< once there are any
};

/// Gives the notes those that were left for them, or waited when the program died, and those with
/// which they went on elsewhere.
void ReturnWaitingStrokes(CNoteDoc& notes);

/// Remembers that notes go on in another file without what they hold, since their disk is gone.
/// This computer has to know it: nothing can be written beside them.
void KeepContinuation(const std::filesystem::path& notes, const std::filesystem::path& others);

/// How many of these strokes the notes have at their end, up to their last one.
int CountNoted(const CNoteDoc& notes, const std::vector<TimedStroke>& strokes);

/// From which stroke of `others` on, another file in which they went on, the notes lack them.
/// Nothing when these may be other notes.
std::optional<int> FindContinuation(const CNoteDoc& notes, const CNoteDoc& others);

}  // namespace quorvex
