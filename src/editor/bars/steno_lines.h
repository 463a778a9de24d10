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
  int paragraph = 0;    ///< id
  int stroke = 0;       ///< its number there; of one that doesn't count, that of the one before
  bool marked = false;  ///< behind the cursor's word or the block

  bool operator==(const StrokeLine&) const = default;
};

struct EntryLine {
  static constexpr int kMain = -1;

  std::string text;
  int dictionary = kMain;  ///< or its place in the job's list

  bool operator==(const EntryLine&) const = default;
};

/// So many lines at most, with the cursor's in the middle; lower where the notes end. None while
/// the cursor's paragraph has no strokes.
std::vector<StrokeLine> GatherStrokeLines(const EditSession& edit, int count);
/// The marked strokes as the key of an entry.
DixEntry GetMarkedStrokes(const std::vector<StrokeLine>& lines);
/// What the main dictionary and those of the job have for the strokes.
std::vector<EntryLine> GatherEntryLines(CEngDoc& document, CDixDoc* main, const DixEntry& strokes);

/// The steno and, if the user wants it, the time.
std::string FormatStrokeLine(const ParagraphUnit& unit, const ColorScheme& scheme);
/// The most characters that such a line has.
int GetStrokeLineWidth(const ColorScheme& scheme);

/// The cursor goes to the start of the text that the stroke is part of.
void GoToStrokeLine(EditSession& edit, const StrokeLine& line);

}  // namespace quorvex
