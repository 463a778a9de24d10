#include "editor/typing/live_typing.h"

#include <chrono>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/text_edit.h"

namespace quorvex {
namespace {

/// After a longer pause the user has seen where the cursor has gone.
constexpr std::chrono::seconds kLongestPause{2};

/// Numbers, since live text would carry a handle along, too.
struct TypingPlace {
  explicit TypingPlace(CEngDoc&) {}

  const EditSession* typist = nullptr;
  int paragraph = 0;
  int last_character = -1;
  char16_t character = 0;
  std::chrono::steady_clock::time_point time;
};

}  // namespace

void NoteTypingPlace(EditSession& edit) {
  const CDocHandle& cursor = edit.cursor;
  TypingPlace& place = edit.document().Get<TypingPlace>();
  place.typist = cursor.IsAtDocumentEnd() ? &edit : nullptr;
  place.paragraph = cursor.GetParagraphId();
  place.last_character = cursor.GetParagraph().text().PreviousText(cursor.GetCharIndex());
  place.character = cursor.GetPreviousChar();
  place.time = Clock::Get().Steady();
}

void ReturnToTypingPlace(EditSession& edit) {
  if (!edit.typing.goes_on || edit.block.Exists()) return;
  const TypingPlace& place = edit.document().Get<TypingPlace>();
  if (place.typist != &edit || Clock::Get().Steady() - place.time > kLongestPause) return;
  CParagraph* const paragraph = edit.document().GetParagraphById(place.paragraph);
  // A delete stroke may have taken the place away.
  if (paragraph == nullptr || place.last_character < 0 ||
      paragraph->GetCharAt(place.last_character) != place.character) {
    return;
  }
  const int behind = paragraph->text().NextText(place.last_character);
  edit.PlaceCursor(CDocHandle(edit.document(), *paragraph, behind));

  // The live word has taken the typed blank for its own.
  CDocHandle& cursor = edit.cursor;
  if (place.character != u' ' || cursor.IsAtParagraphEnd() || !IsWordChar(cursor.GetChar())) return;
  edit.Type([&] {
    InsertTypedText(cursor, u" ", kTypedText);
    cursor.MoveChars(-1);
  });
}

void StayBehindLiveText(EditSession& edit) {
  const CDocHandle& cursor = edit.cursor;
  const TypingPlace& place = edit.document().Get<TypingPlace>();
  const bool is_there =
      cursor.GetParagraphId() == place.paragraph &&
      cursor.GetParagraph().text().PreviousText(cursor.GetCharIndex()) == place.last_character;
  if (place.typist == &edit && !is_there) edit.EndTyping();
}

}  // namespace quorvex
