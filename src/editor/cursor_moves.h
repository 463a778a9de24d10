#pragma once

#include <cstdint>

#include "editor/edit_session.h"

namespace quorvex {

/// The places to which a command can take the cursor.
enum class CursorMove {
  kLeft,
  kRight,
  kWordLeft,
  kWordRight,
  kUp,
  kDown,
  kPageUp,
  kPageDown,
  kHome,  ///< start of the line; from the start of the first line onto the paragraph's label
  kEnd,
  kParagraphUp,
  kParagraphDown,
  kNextSentence,
  kPreviousSentence,
  kNextMark,  ///< the word behind the next punctuation mark
  kPreviousMark,
  kTopOfPage,
  kTopOfScreen,
  kBottomOfScreen,
  kTopOfJob,
  kBottomOfJob,
};

void MoveCursor(EditSession& edit, CursorMove move);

/// Goes to a line of a page: "12", "xii" or "113A". Lines count from 1, and 0 means the first one
/// too. For a page behind the last one it goes to the end.
void GoToPageLine(EditSession& edit, std::string_view name, int line);
/// Goes to the line that was being written at this time of day, in milliseconds as from
/// ParseTimecodeMs.
void GoToTime(EditSession& edit, std::int64_t milliseconds);

// Move a position by sentences, for code that has no cursor.

void MoveToNextSentence(CDocHandle& at, const CUserSet& user);
void MoveToPreviousSentence(CDocHandle& at);

}  // namespace quorvex
