#pragma once

#include <filesystem>
#include <string>

#include "writers/notes/note_doc.h"

namespace quorvex {

/// What a line of printed or exported notes holds besides the steno.
struct NotesColumns {
  bool absolute_timecodes = false;
  bool relative_timecodes = false;
  bool translation = false;
};

/// Makes the lines of the strokes, one after the other from the first.
class NoteLines {
 public:
  /// Without a dictionary the column of translations reads the steno phonetically.
  NoteLines(const CNoteDoc& notes, const NotesColumns& columns, int time_size,
            StrokeDictionary* dictionary);

  /// The number of lines: one for each stroke that the notes had at the beginning. More strokes may
  /// come meanwhile.
  int count() const { return count_; }
  int done() const { return next_; }
  /// Makes the next line. False at the end, and when the notes can't be read.
  bool Next(std::string& line);
  /// The characters to be left for a line; only long translations need more.
  int Width() const;

 private:
  std::string Translation(const StenoStroke& stroke);

  const CNoteDoc& notes_;
  const NotesColumns columns_;
  const int time_size_;
  StrokeDictionary* const dictionary_;
  const int count_;
  int next_ = 0;
  int covered_ = 0;
};

// The file is written whole or not at all. False when the user has cancelled, or has been told why
// not.

bool ExportNotesAsText(NoteLines lines, const std::filesystem::path& path);
bool ExportNotesAsRtf(const CNoteDoc& notes, const std::filesystem::path& path);

}  // namespace quorvex
