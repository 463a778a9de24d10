#include "editor/typing/live_typing.h"

#include <chrono>
#include <optional>
#include <string>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"

namespace quorvex {
namespace {

/// After a longer pause the user has seen where the cursor has gone.
constexpr std::chrono::seconds kLongestPause{2};
/// In which hands come from the keyboard to the writer, write something and come back.
constexpr std::chrono::milliseconds kWayToWriter{700};

struct TypingPlace {
  explicit TypingPlace(CEngDoc&) {}

  const EditSession* typist = nullptr;
  std::optional<StayingPosition> at;
  bool was_at_end = false;
  char16_t character = 0;  ///< the character before the place
  std::chrono::steady_clock::time_point time;
};

/// Whether the position is still behind what the user has just typed: a delete stroke may have
/// taken that away, or written it elsewhere.
bool IsBehindTyped(const EditSession& edit, char16_t character, const CDocHandle& at) {
  if (at.IsAtParagraphTextStart() || at.GetPreviousChar() != character) return false;
  const std::u16string before = at.GetParagraph().GetPlainText(0, at.GetCharIndex());
  return ToLowerW(before).ends_with(ToLowerW(edit.typing.word));
}

/// Moves the cursor back to where the user types, which live text has pushed it away from.
void ReturnToTypingPlace(EditSession& edit, const TypingPlace& place) {
  CDocHandle& cursor = edit.cursor;
  const CDocHandle at(*place.at);
  const bool is_whole = IsBehindTyped(edit, place.character, at);
  // A typed blank goes when the paragraph ends behind it, or with the word before it that a delete
  // stroke takes back. The word after it brings it back.
  const bool lacks_blank = !is_whole && place.character == u' ' && !at.IsAtParagraphTextStart();
  if (!is_whole && !lacks_blank) return;
  edit.PlaceCursor(at);
  if (lacks_blank) return edit.Type([&] { InsertTypedText(cursor, u" ", kTypedText); });

  // Live text has used the typed blank as its own, so another one is typed.
  CDocHandle next(cursor);
  next.SkipToTextChar();
  if (place.character != u' ' || !IsWordChar(next.GetChar())) return;
  edit.Type([&] {
    InsertTypedText(cursor, u" ", kTypedText);
    cursor.MoveChars(-1);
  });
}

/// Whether the user has typed here a moment ago, since when he hasn't moved the cursor.
bool HasJustTyped(const EditSession& edit, const TypingPlace& place) {
  return edit.typing.is_typist_here && place.typist == &edit &&
         Clock::Get().Steady() - place.time <= kLongestPause;
}

/// Whether a key belongs to what was typed last, whatever has been written since. Whoever may have
/// written that himself goes on behind it, unless the key belongs to the word that he has begun.
bool GoesOnTyping(EditSession& edit, const TypingPlace& place, bool is_for_word) {
  if (!HasJustTyped(edit, place)) return false;
  const bool may_have_written =
      !edit.document().IsSessionGuest() && Clock::Get().Steady() - place.time > kWayToWriter;
  if (edit.block.Exists() || !may_have_written) return true;
  edit.TakeInWaitingWords();
  return is_for_word && IsWordChar(place.character) && place.at->IsLastParagraph();
}

void FindPlace(EditSession& edit, bool is_for_word) {
  const TypingPlace& place = edit.document().Get<TypingPlace>();
  const bool goes_on = GoesOnTyping(edit, place, is_for_word);
  if (goes_on && place.was_at_end && !edit.block.Exists()) {
    ReturnToTypingPlace(edit, place);
  } else if (!goes_on && edit.block.IsEmpty()) {  // words behind a block stay behind the new text
    edit.TakeInWaitingWords();
  }
}

}  // namespace

void NoteTypingPlace(EditSession& edit) {
  const CDocHandle& cursor = edit.cursor;
  TypingPlace& place = edit.document().Get<TypingPlace>();
  place.typist = &edit;
  place.at.emplace(cursor);
  place.was_at_end = cursor.IsAtDocumentEnd();
  place.character = cursor.GetPreviousChar();
  place.time = Clock::Get().Steady();
  edit.typing.is_typist_here = true;
}

void FindTypingPlace(EditSession& edit) { FindPlace(edit, true); }

void FindTypingPlace(EditSession& edit, char16_t character) {
  const CDocHandle& cursor = edit.cursor;
  const TypingPlace& place = edit.document().Get<TypingPlace>();
  const bool has_just_typed = HasJustTyped(edit, place);
  const bool was_in_word = IsWordChar(cursor.GetPreviousChar());
  FindPlace(edit, IsWordChar(character));
  const bool goes_on = has_just_typed ? LetterBefore(cursor) == LetterBefore(*place.at) ||
                                            IsBehindTyped(edit, place.character, cursor)
                                      : was_in_word || !IsWordChar(cursor.GetPreviousChar());
  // Whoever begins a word can't know that another one has come in front of it.
  const bool is_parted = cursor.IsAtParagraphTextStart() || cursor.GetPreviousChar() == u' ';
  if (goes_on || is_parted || !cursor.IsAtDocumentEnd() || !IsWordChar(character)) return;
  edit.Type([&] { InsertTypedText(edit.cursor, u" ", kTypedText); });
}

void StayBehindLiveText(EditSession& edit) {
  const TypingPlace& place = edit.document().Get<TypingPlace>();
  const bool is_left = place.typist == &edit && place.was_at_end &&
                       LetterBefore(edit.cursor) != LetterBefore(*place.at);
  if (is_left) edit.EndTyping();
}

}  // namespace quorvex
