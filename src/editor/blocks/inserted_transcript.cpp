#include "editor/blocks/inserted_transcript.h"

#include <algorithm>

#include "core/text/chars.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/editing/unfinished_text.h"
#include "document/model/paragraph_label.h"
#include "document/sharing/letters.h"
#include "editor/blocks/erase_block.h"
#include "editor/typing/live_typing.h"
#include "editor/typing/seen_end.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

/// To be called when text has been inserted at the live end behind a letter. To those who get no
/// corrections it is none, and they get what stands in the place of words that they keep.
void TellOfInsertedText(const CDocHandle& letter_before, const CDocHandle& end) {
  CEngDoc& document = end.GetDocument();
  // The host may have the next live words already.
  if (SessionSink* const session = document.GetSendingSession()) {
    session->OnTypedLive(end.GetParagraph());
  }
  if (!document.IsRealtimeAttached() || letter_before.paragraph() != end.paragraph()) return;
  CDocHandle first(letter_before);
  first.SetCharIndex(end.GetParagraph().text().NextText(letter_before.index()));
  while (first.IsBefore(end) && first.GetChar() == u' ') first.MoveChars(1);
  Letters& letters = document.Get<Letters>();
  const auto is_back = [&letters](LetterId id) { return letters.WasTakenAway(id); };
  if (!first.IsBefore(end) || std::ranges::any_of(letters.Get({first, end}), is_back)) return;
  UnfinishedText& unfinished = document.Get<UnfinishedText>();
  unfinished.OnTyped(first, end);
  if (UnfinishedText::Text* const text = unfinished.FindBegunAt(first)) text->is_finished = true;
}

/// Whether a steno machine is writing into the transcript. Then all strokes in it have to come from
/// that machine.
bool IsBeingWrittenByWriter(const CEngDoc& document) {
  const CTranThread* const session = GetTranslationSession(document);
  return document.TakesLiveStrokes() &&
         (document.IsSessionGuest() || (session && session->writer()));
}

bool BeginsWithHeader(const CEngDoc& document) {
  const CParagraph* at = &document.GetFirstParagraph();
  while (at && !CountsOnPage(document, *at) && !IsLinelessFormat(document, *at)) at = at->Next();
  return at && IsLinelessFormat(document, *at);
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
    const CDocHandle last_letter(LetterBefore(edit.cursor));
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
    if (is_live) TellOfInsertedText(last_letter, edit.cursor);
  });
}

void InsertTranscript(EditSession& edit, const CEngDoc* source,
                      const std::function<bool(CDocHandle&, InsertOptions&)>& insert) {
  InsertAtCursor(edit, [&] {
    InsertOptions options{.with_steno = !IsBeingWrittenByWriter(edit.document())};
    CDocHandle at(edit.cursor);
    const bool is_in_front = at.IsBeforeParagraphStart() || at.IsAtParagraphTextStart();
    if (source && is_in_front && BeginsWithHeader(*source)) {
      at = CDocHandle(edit.document(), FindFirstAbove(at), -1);
    }
    NextSpeaker next(at);
    const bool went_into_paragraph = insert(at, options);
    if (!options.rest_goes_on) next.Name();
    edit.PlaceCursor(at);
    return went_into_paragraph;
  });
}

}  // namespace quorvex
