#pragma once

#include "editor/edit_session.h"

namespace quorvex {

// Typing at the end of a live transcript. The cursor always stays behind the newest words, whatever
// is typed there. A word that is being typed stays in one piece all the same, in front of the words
// that arrive meanwhile; after a pause, the next one begins behind them. But a word that is typed
// where one was erased takes its place, however long the user thinks about it.

/// To be called before each key that types at the cursor or erases before it: moves the cursor back
/// to the word that the key belongs to. If there is none, all that was written so far comes first.
void FindTypingPlace(EditSession& edit);
/// The same for a character that will be typed there.
void FindTypingPlace(EditSession& edit, char16_t character);
/// Whether text that is about to be pasted goes on with the letter before the cursor: the user has
/// written that, or placed the cursor behind it.
bool GoesOnBehindLetter(EditSession& edit);
/// To be called behind each other command: what is typed next joins no word that comes after it.
void NoteStandingPlace(EditSession& edit);
/// To be called behind each such key: remembers the place, and lets the cursor go back to the end
/// if it was there.
void NoteTypingPlace(EditSession& edit);
/// The same behind a key that has erased something: what is typed next takes its place.
void NoteErasedPlace(EditSession& edit);
/// Where the user sees his cursor: behind the word that he is typing, or else at the cursor.
CDocHandle GetCaretPlace(EditSession& edit);

/// To be called before a command that changes text. If the user is typing a heading, "(Pause.)" or
/// the like at the live end, the command belongs there: moves the cursor back to it.
bool GoBackToAside(EditSession& edit);
/// To be called before a heading, "(Pause.)" or the like begins. It stands where the user has just
/// erased the last word of whoever spoke then: moves the cursor back there. False if he hasn't.
bool GoBackToErasedWord(EditSession& edit);
/// Return there changes nothing yet, or it would cut in two what people say meanwhile: the text
/// that is typed next begins a line. So it does where the user has just erased the last word of
/// whoever spoke then. False if he is in neither place.
bool PressReturnInAside(EditSession& edit);
/// To be called before text is typed or pasted. Behind such a Return, it goes into a line beneath
/// the heading or, if a closing bracket has ended that, to the live end.
void BeginLineBehindAside(EditSession& edit);
/// To be called when Return or the like has begun a paragraph at the end: what is typed next is
/// none of the words that others say until then.
void NoteBegunParagraph(EditSession& edit);
/// To be called before an opening bracket is typed. Where Return has begun a line at the live end,
/// that is a remark, "(Exhibit 1 marked.)", and stands above all that was said since.
void BeginRemarkBehindReturn(EditSession& edit);
/// To be called behind a command that was given at the live end or leads there. What is typed next
/// belongs into such a paragraph if the cursor is at the end of one, whatever is said meanwhile.
void TypeOnInAside(EditSession& edit);
/// To be called when the user has erased something. If that was at the live end, what he types next
/// takes its place, whatever is said meanwhile. `in_last_word`: it was, though others came since.
void TypeOnWhereErased(EditSession& edit, bool in_last_word = false);

/// Makes what is typed next a new word if others were written since the last key. Keys that a
/// stroke plays belong behind these.
void StayBehindLiveText(EditSession& edit);
/// Whether a typed blank is the one that live words behind the typed one have brought along. The
/// cursor then goes behind it.
bool PassBlankOfLiveText(EditSession& edit, char16_t character);

}  // namespace quorvex
