#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/steno/steno.h"
#include "writers/stored_notes.h"

namespace quorvex {

/// What has come out of a machine's memory, by recordings. It never touches the disk before the
/// user has it written into notes.
class DownloadedNotes {
 public:
  void Add(const StenoKeys& keys);
  /// Adds the mark with which a machine ends a recording. It belongs to the recording as the
  /// machine sends it, but nobody has written it.
  void AddEndMark(const StenoKeys& keys);
  /// Ends the present recording; the next strokes belong to another. False when this one has none.
  bool EndRecording();
  /// Says that the present recording lacks strokes, which its line tells the user.
  void MarkIncomplete() { recordings_.back().is_whole = false; }
  bool IsWhole() const;
  int strokes() const { return strokes_; }

  /// Names the recordings that have strokes NAME.000, NAME.001 and so on.
  std::vector<StoredNotes> List(std::string_view name) const;
  /// Three bytes for each stroke of a listed recording.
  const std::string& GetStrokes(std::size_t index) const { return recordings_[index].strokes; }

 private:
  struct Recording {
    std::string strokes;
    std::string end_mark = {};
    bool is_whole = true;
  };

  std::vector<Recording> recordings_{1};  ///< only the last may be empty
  int strokes_ = 0;
};

}  // namespace quorvex
