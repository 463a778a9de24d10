#include "editor/blocks/inserted_transcript.h"

#include "core/text/chars.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "editor/typing/live_typing.h"
#include "editor/typing/seen_end.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

/// Whether a steno machine is writing into the transcript. Then all strokes in it have to come from
/// that machine.
bool IsBeingWrittenByWriter(const CEngDoc& document) {
  const CTranThread* const session = GetTranslationSession(document);
  return document.TakesLiveStrokes() &&
         (document.IsSessionGuest() || (session && session->writer()));
}

}  // namespace

void InsertAtCursor(EditSession& edit, const std::function<bool()>& insert) {
  edit.GoOnToLiveEnd();
  BeginLineBehindAside(edit);
  const bool is_live = GoBackOverOthersAside(edit) || edit.cursor.IsAtDocumentEnd();
  // Live text ends without the blank that its next word brings along.
  const bool is_behind_live_word =
      is_live && !edit.typing.is_typist_here && edit.document().TakesLiveStrokes();
  const bool was_behind_word =
      IsWordChar(edit.cursor.GetPreviousChar()) && !is_behind_live_word && GoesOnBehindLetter(edit);
  edit.Change([&] {
    const bool is_behind_new_word = !was_behind_word && IsWordChar(edit.cursor.GetPreviousChar());
    TypedText& typed = edit.document().Get<TypedText>();
    const CDocHandle letter_before = typed.BeginAt(edit.cursor);
    // What is inserted may go to others before all of it is there.
    if (is_behind_new_word) InsertTypedText(edit.cursor, u" ", kTypedText);
    CDocHandle blank(LetterBefore(edit.cursor));
    const bool is_typed = insert();
    if (is_behind_new_word) {
      const CodedText& text = blank.GetParagraph().text();
      const int next = text.NextText(blank.index());
      if (next >= text.size() || !IsWordChar(text.At(next))) DeleteChars(blank, 1);
    }
    // Whole paragraphs count as testimony, not as typed text.
    if (!is_typed) return typed.Forget();
    typed.OnTyped(letter_before, edit.cursor);
    // The host may have the next live words already. To those who get no corrections, this is none.
    SessionSink* const session = edit.document().GetSendingSession();
    if (is_live && session) session->OnTypedLive(edit.cursor.GetParagraph());
  });
}

void InsertTranscript(EditSession& edit,
                      const std::function<bool(CDocHandle&, const InsertOptions&)>& insert) {
  InsertAtCursor(edit, [&] {
    const InsertOptions options{.with_steno = !IsBeingWrittenByWriter(edit.document())};
    CDocHandle at(edit.cursor);
    const bool went_into_paragraph = insert(at, options);
    edit.PlaceCursor(at);
    return went_into_paragraph;
  });
}

}  // namespace quorvex
