#include "editor/blocks/inserted_transcript.h"

#include "document/editing/typing_gap.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

/// While a writer writes into the transcript, every stroke in it is to be the writer's.
bool IsBeingWrittenByWriter(const CEngDoc& document) {
  const CTranThread* const session = GetTranslationSession(document);
  return document.TakesLiveStrokes() &&
         (document.IsSessionGuest() || (session && session->writer()));
}

}  // namespace

void InsertTranscript(EditSession& edit,
                      const std::function<bool(CDocHandle&, const InsertOptions&)>& insert) {
  edit.Change([&] {
    CDocHandle before(edit.cursor);
    const bool has_text_before = before.MoveChars(-1);
    if (!before.MoveLine(false)) before.MoveToLineStart();

    const InsertOptions options{.with_steno = !IsBeingWrittenByWriter(edit.document())};
    TypedText& typed = edit.document().Get<TypedText>();
    const CDocHandle letter_before = typed.BeginAt(edit.cursor);
    const bool went_into_paragraph = insert(edit.cursor, options);
    if (went_into_paragraph) {
      typed.OnTyped(letter_before, edit.cursor);
    } else {
      typed.Forget();  // whole paragraphs are testimony
      if (!has_text_before) before.MoveToDocumentStart();
      edit.MoveCursorTo(before);
    }
  });
}

}  // namespace quorvex
