#pragma once

#include <string>
#include <vector>

#include "dictionary/dix_entry.h"
#include "editor/edit_session.h"

namespace quorvex {

class CDixDoc;

// What the steno notes bar shows of the strokes around the cursor.

struct StrokeLine {
  ParagraphUnit unit;
  int paragraph = 0;    ///< its id
  int stroke = 0;       ///< its number in the paragraph; if uncounted, that of the one before
  bool marked = false;  ///< it has written the word at the cursor or text in the block

  bool operator==(const StrokeLine&) const = default;
};

struct EntryLine {
  static constexpr int kMain = -1;

  std::string text;
  int dictionary = kMain;  ///< index in the job's list, or kMain

  bool operator==(const EntryLine&) const = default;
};

/// At most `count` lines, with the cursor's stroke in the middle or, near the end of the notes,
/// further down. Empty if the cursor's paragraph has no strokes.
std::vector<StrokeLine> GatherStrokeLines(const EditSession& edit, int count);
/// An entry with the marked strokes as its key.
DixEntry GetMarkedStrokes(const std::vector<StrokeLine>& lines);
/// The entries that the main dictionary and those of the job have for the strokes.
std::vector<EntryLine> GatherEntryLines(CEngDoc& document, CDixDoc* main, const DixEntry& strokes);

/// A line of the bar: the steno and, if the user wants it, the time.
std::string FormatStrokeLine(const ParagraphUnit& unit, const ColorScheme& scheme);
/// The greatest number of characters in such a line.
int GetStrokeLineWidth(const ColorScheme& scheme);

/// Moves the cursor to the start of the text that this stroke has helped to write.
void GoToStrokeLine(EditSession& edit, const StrokeLine& line);

}  // namespace quorvex
