#include "editor/typing/live_typing.h"

#include <chrono>
#include <optional>
#include <string>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/editing/recent_strokes.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"

namespace quorvex {
namespace {

/// After a longer pause the user has seen where the cursor has gone.
constexpr std::chrono::seconds kLongestPause{2};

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

void FindTypingPlace(EditSession& edit) {
  CEngDoc& document = edit.document();
  const TypingPlace& place = document.Get<TypingPlace>();
  const bool may_have_written =
      !document.IsSessionGuest() && document.Get<RecentStrokes>().MayBeOfTypist(place.time);
  const bool goes_on = HasJustTyped(edit, place) && !may_have_written;
  if (goes_on && place.was_at_end && !edit.block.Exists()) {
    ReturnToTypingPlace(edit, place);
  } else if (!goes_on && edit.block.IsEmpty()) {  // words behind a block stay behind the new text
    edit.TakeInWaitingWords();
  }
}

void FindTypingPlace(EditSession& edit, char16_t character) {
  const CDocHandle& cursor = edit.cursor;
  const TypingPlace& place = edit.document().Get<TypingPlace>();
  const bool has_just_typed = HasJustTyped(edit, place);
  const bool was_in_word = !edit.block.HasLostText() && IsWordChar(cursor.GetPreviousChar());
  FindTypingPlace(edit);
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
