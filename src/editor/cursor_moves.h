#pragma once

#include <cstdint>

#include "editor/edit_session.h"

namespace quorvex {

/// Where a command takes the cursor.
enum class CursorMove {
  kLeft,
  kRight,
  kWordLeft,
  kWordRight,
  kUp,
  kDown,
  kPageUp,
  kPageDown,
  kHome,  ///< the line's start; from the first line's start onto the label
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

/// The line counts from 1; 0 is the first one as well. Beyond the last page is the end.
void GoToPageLine(EditSession& edit, int page, int line);
/// The line that was being written at this time of day, in milliseconds. ParseTimecodeMs reads what
/// the user enters.
void GoToTime(EditSession& edit, std::int64_t milliseconds);

// The same for positions that are no cursor.

void MoveToNextSentence(CDocHandle& at, const CUserSet& user);
void MoveToPreviousSentence(CDocHandle& at);
/// Characters from the left edge of the text.
int GetColumnOf(const CDocHandle& at);

}  // namespace quorvex
