#pragma once

#include <chrono>

#include "editor/edit_session.h"

namespace quorvex {

// Strokes and colleagues write at the live end while the user aims at a word there or presses a
// key. He means the end as he has seen it.

/// Whoever has mended or erased the last word is still at it for so long, though he may have had
/// the time to write on himself.
inline constexpr std::chrono::seconds kPauseInMending{5};

/// To be called behind each command: the user sees what stands there.
void NoteSeenEnd(EditSession& edit);
/// Whether the user has placed the cursor behind the letter before it, or has written that letter
/// on the machine.
bool StandsBehindLetter(EditSession& edit);
/// To be called before a key changes what stands at the live end. Nobody sees at once what a stroke
/// has written: moves the cursor back in front of what came too late for the user.
void GoBackToSeenEnd(EditSession& edit);

/// To be called when the cursor is in the last word, or where the user has just changed it.
void NoteLastWord(EditSession& edit);
/// Whether the cursor is in the last word that the user has seen, or still in the one that he has
/// just mended there.
bool IsInLastWord(EditSession& edit);
/// Whether a delete stroke has taken back the word behind which the user has clicked.
bool HasLostWord(EditSession& edit);

/// A stroke names the next speaker before he speaks, and a colleague begins a heading before he
/// types it. Whoever mends the last word meanwhile means neither: moves the cursor back to that
/// word from the end that he sees. False if nothing has just been begun.
bool GoBackOverNewParagraph(EditSession& edit);
/// To be called before text goes in at the live end. Where a colleague types a heading, "(Pause.)"
/// or the like, it belongs to the words before that: moves the cursor back there.
bool GoBackOverOthersAside(EditSession& edit);

}  // namespace quorvex
