#pragma once

#include <filesystem>
#include <memory>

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

/// Gives the notes those that were left for them, or waited when the program died.
void ReturnWaitingStrokes(CNoteDoc& notes);

}  // namespace quorvex
