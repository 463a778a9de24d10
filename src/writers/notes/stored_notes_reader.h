#pragma once

#include <cstddef>
#include <optional>

#include "writers/notes/note_doc.h"
#include "writers/writer.h"

namespace quorvex {

/// Copies notes that a writer has stored to the end of a notes file. `Step` never waits: it is
/// called again and again until the state is another than `kReading`. What has been read stays in
/// the file, however it ends.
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
  int empty_passes_ = 0;  ///< that were answered
  int failures_ = 0;
};

}  // namespace quorvex
