#include "editor/blocks/inserted_transcript.h"

#include "document/editing/typing_gap.h"
#include "editor/typing/live_typing.h"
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

void InsertTranscript(EditSession& edit,
                      const std::function<bool(CDocHandle&, const InsertOptions&)>& insert) {
  BeginLineBehindAside(edit);
  edit.Change([&] {
    const InsertOptions options{.with_steno = !IsBeingWrittenByWriter(edit.document())};
    TypedText& typed = edit.document().Get<TypedText>();
    const CDocHandle letter_before = typed.BeginAt(edit.cursor);
    CDocHandle at(edit.cursor);
    const bool went_into_paragraph = insert(at, options);
    edit.PlaceCursor(at);
    if (went_into_paragraph) {
      typed.OnTyped(letter_before, edit.cursor);
    } else {
      typed.Forget();  // whole paragraphs count as testimony, not as typed text
    }
  });
}

}  // namespace quorvex
