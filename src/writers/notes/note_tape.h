#pragma once

#include <algorithm>
#include <span>

#include "core/steno/steno_outline.h"
#include "writers/notes/note_doc.h"

namespace quorvex {

/// Steno notes as a window shows them, a stroke to a line: where the cursor is, what is marked, and
/// what is looked for. The marked strokes reach from the anchor to the cursor, and are never none.
class NoteTape {
 public:
  enum class Move { kUp, kDown, kPageUp, kPageDown, kHome, kEnd };

  /// What kind of help fits: the numbers are those of the list of suggestions.
  enum SuggestionContext { kNoStrokes = 4, kBrowsing = 5, kMarked = 7, kSearching = 261 };

  explicit NoteTape(CNoteDoc& notes) : notes_(&notes) {}

  CNoteDoc& notes() const { return *notes_; }

  int cursor = 0;
  int anchor = 0;
  int top_stroke = 0;
  int lines = 1;            ///< whole ones in the window
  bool block_mode = false;  ///< every move marks
  bool show_translations = false;
  StenoOutline search;

  int first_marked() const { return std::min(cursor, anchor); }
  int last_marked() const { return std::max(cursor, anchor); }
  bool IsMarked(int index) const { return index >= first_marked() && index <= last_marked(); }
  StenoOutline GetMarkedOutline() const;
  SuggestionContext GetSuggestionContext() const;
  /// The nearest stroke that there is; 0 without any.
  int Nearest(int index) const;

  void MoveCursor(Move move, bool marking = false);
  void GoTo(int index, bool marking = false);
  /// Scrolls when the cursor is above the window or below its middle.
  void EnsureCursorVisible(bool marking = false);
  /// Brings the cursor and the marks back into notes that have become shorter.
  void KeepWithinNotes();

  /// Begins to mark, or takes in one more stroke.
  void MarkBlock();
  void Unmark();
  /// Moves an end of the marked strokes by one; the last of them stays marked.
  void MoveEdge(bool start, bool later);

  /// Goes to the next place where `search` stands. False when there is none, and the cursor is then
  /// at the end where the search stopped.
  bool FindSteno(bool forward);
  /// Goes to where a paragraph with these strokes was written. Many begin alike, so one with the
  /// same time comes before the first with the same keys.
  void FindParagraph(std::span<const TimedStroke> strokes);

  /// Appends strokes without times; the cursor goes to the last one.
  Result AddStrokes(const StenoOutline& strokes);
  /// Gives the stroke at the cursor the present time, and goes on to the next.
  bool StampTime();
  /// Removes the last stroke, if the cursor is on it.
  void RemoveLastStroke();

 private:
  /// The first stroke from `from` on, in that direction, at which `search` stands; -1 for none.
  int Scan(int from, bool forward, const StrokeTime* time = nullptr) const;

  CNoteDoc* notes_;
};

/// Folds are counted from 1, strokes from 0. A size below 1 is taken for 1.
int FoldOf(int stroke, int fold_size);
int FirstStrokeOf(int fold, int fold_size);

/// The height of the notes font after a step of zooming.
int ZoomedHeight(int height, bool larger);

}  // namespace quorvex
