#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "writers/notes/note_doc.h"
#include "writers/writer.h"

namespace quorvex {

/// Reads notes that a writer has stored. `Step` never waits: it is called again and again until the
/// state is another than `kReading`. New notes get each stroke at once, and keep what has been
/// read, however it ends. Notes of a job that has strokes get none before the user has said which
/// of them belong there.
class StoredNotesReader {
 public:
  enum class State {
    kReading,
    kDone,
    kInterrupted,  ///< the writer stopped answering, or fewer strokes came than it had counted
  };

  StoredNotesReader(CWriter& writer, std::size_t index, CNoteDoc& notes);

  State Step();
  /// Ends the reading before its time.
  void Stop();

  int strokes() const { return strokes_; }
  /// Where they begin in the notes.
  int first() const { return first_; }
  /// Those that the notes haven't got.
  const std::vector<TimedStroke>& undecided() const { return undecided_; }
  /// How many there are by the writer's own count.
  std::optional<int> expected() const { return expected_; }

 private:
  enum class Stage { kClosed, kOpening, kReading };

  State Open();
  void TakeStrokes(bool failed);
  State Finish(State state);

  CWriter& writer_;
  const std::size_t index_;
  CNoteDoc& notes_;
  const int first_;
  std::optional<int> expected_;
  State state_ = State::kReading;
  Stage stage_ = Stage::kClosed;
  int strokes_ = 0;
  std::vector<TimedStroke> undecided_;
  int empty_passes_ = 0;  ///< that were answered
  int failures_ = 0;
};

}  // namespace quorvex
