#include "editor/typing/live_typing.h"

#include <chrono>
#include <optional>

#include "core/text/chars.h"
#include "core/time/clock.h"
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
  char16_t character = 0;  ///< the character before the place
  std::chrono::steady_clock::time_point time;
};

}  // namespace

void NoteTypingPlace(EditSession& edit) {
  const CDocHandle& cursor = edit.cursor;
  TypingPlace& place = edit.document().Get<TypingPlace>();
  place.typist = cursor.IsAtDocumentEnd() ? &edit : nullptr;
  place.at.emplace(cursor);
  place.character = cursor.GetPreviousChar();
  place.time = Clock::Get().Steady();
}

void ReturnToTypingPlace(EditSession& edit) {
  if (!edit.typing.goes_on || edit.block.Exists()) return;
  const TypingPlace& place = edit.document().Get<TypingPlace>();
  if (place.typist != &edit || Clock::Get().Steady() - place.time > kLongestPause) return;
  const bool is_whole =
      !place.at->IsAtParagraphTextStart() && place.at->GetPreviousChar() == place.character;
  // A typed blank goes when the paragraph ends behind it. The word after it brings it back.
  const bool lacks_blank = !is_whole && place.character == u' ' && !place.at->IsLastParagraph();
  // A delete stroke may have taken the character away.
  if (!is_whole && !lacks_blank) return;
  edit.PlaceCursor(*place.at);
  CDocHandle& cursor = edit.cursor;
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

void StayBehindLiveText(EditSession& edit) {
  const TypingPlace& place = edit.document().Get<TypingPlace>();
  if (place.typist != &edit || LetterBefore(edit.cursor) == LetterBefore(*place.at)) return;
  edit.EndTyping();
}

}  // namespace quorvex
