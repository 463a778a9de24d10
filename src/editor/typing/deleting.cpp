#include "editor/typing/deleting.h"

#include <utility>

#include "core/text/chars.h"
#include "document/editing/index_marks.h"
#include "document/editing/letter_case.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/editing/unfinished_text.h"
#include "document/model/formats.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "document/model/word_moves.h"
#include "editor/blocks/attachments.h"
#include "editor/blocks/erase_block.h"
#include "editor/blocks/marking.h"
#include "editor/cursor_moves.h"
#include "editor/paragraph_styles.h"
#include "editor/typing/live_typing.h"
#include "editor/typing/seen_end.h"
#include "editor/typing/typed_text.h"
#include "editor/typing/typing_modes.h"
#include "editor/typing/typing_together.h"

namespace quorvex {

namespace {

// Backspace ---------------------------------------------------------------------------------------

/// Reads up to `count` characters before the position. The nearest one comes first in the result.
std::u16string ReadBack(const CDocHandle& at, std::size_t count) {
  const CodedText& text = at.GetParagraph().text();
  std::u16string read;
  for (int i = text.PreviousText(at.GetCharIndex()); i != -1 && read.size() < count;
       i = text.PreviousText(i)) {
    read += text.At(i);
  }
  return read;
}

void DeleteBefore(CDocHandle& at, int count) {
  CDocHandle start(at);
  start.MoveChars(-count);
  DeleteChars(start, count);
}

/// Deletes the gap before a word. If that is the end of a sentence or a dash, with its blanks, it
/// is deleted as a whole.
void DeleteGapBefore(CDocHandle& word) {
  const std::u16string before = ReadBack(word, 4);
  if (before[0] != u' ') {
    DeleteBefore(word, 1);
  } else if (before.starts_with(u"  ")) {
    const bool ends_sentence = before.size() > 3 && IsMarkOfWord(before[2]);
    if (!ends_sentence) {
      DeleteBefore(word, 1);
      return;
    }
    CDocHandle mark(word);
    mark.MoveChars(-3);
    DeleteChars(mark, 2);
    word.SkipToTextChar();
    LowercaseWordStart(word);
  } else if (before.starts_with(u" --")) {
    const bool has_space = before.size() > 3 && IsSpaceOrLockspace(before[3]);
    DeleteBefore(word, has_space ? 4 : 3);
  } else if (before.size() > 1 && before[1] != u'-' && IsMarkOfWord(before[1])) {
    CDocHandle mark(word);
    mark.MoveChars(-2);
    DeleteChars(mark, 1);
  } else {
    DeleteBefore(word, 1);
  }
}

// Words -------------------------------------------------------------------------------------------

/// Takes the mark behind the cursor away when a sentence of which no word is left ended with it.
char16_t TakeLeftMark(CDocHandle& cursor) {
  constexpr std::u16string_view kEndMarks = u".?!";
  CDocHandle last(cursor);
  while (!last.IsAtParagraphTextStart() && last.GetPreviousChar() == u' ') last.MoveChars(-1);
  const char16_t mark = cursor.GetChar();
  const bool is_left = !last.IsAtParagraphTextStart() && IsOneOf(mark, kEndMarks) &&
                       IsOneOf(last.GetPreviousChar(), kEndMarks);
  if (!is_left) return 0;
  DeleteChars(cursor, 1);
  return mark;
}

/// Extends a stretch to the whole of the untranslate, conflict or field to which it belongs.
void ExtendOverRun(CDocHandle& start, CDocHandle& end) {
  const int type = start.GetTextType();
  const int stroke = start.GetStrokeRange().first;
  const auto is_in_run = [&](const CDocHandle& at) {
    return !at.IsAtParagraphEnd() && at.GetTextType() == type &&
           (type != kConflict || at.GetStrokeRange().first == stroke);
  };
  while (!start.IsAtParagraphTextStart()) {
    CDocHandle before(start);
    before.MoveChars(-1);
    if (!is_in_run(before)) break;
    start = before;
  }
  while (is_in_run(end)) end.MoveChars(1);
}

// Paragraphs --------------------------------------------------------------------------------------

/// The paragraph with which the position's would be joined. Index items belong to the one that they
/// mark.
CParagraph* FindParagraphAbove(const CDocHandle& at) {
  CParagraph& own = at.GetParagraph();
  return (own.IsPrintCommand() ? own : FindFirstMark(own)).Previous();
}

/// Removes a print command before or behind the break, since its words aren't text that could be
/// joined. False if there is none.
bool RemoveCommandBetween(CDocHandle& at) {
  const bool is_own = at.IsPrintCommand();
  CParagraph& previous = *FindParagraphAbove(at);
  if (!is_own && !previous.IsPrintCommand()) return false;
  (is_own ? at.GetParagraph() : previous).SetText({});
  CDocHandle behind(at.GetDocument(), *previous.Next());
  JoinWithPreviousParagraph(is_own ? at : behind, !is_own);
  return true;
}

/// Removes a paragraph without words, with the index items that have marked them. What is typed
/// next never goes into a print command.
void RemoveEmptyParagraph(CDocHandle& at) {
  const bool was_command = at.IsPrintCommand();
  RemoveMarks(at);
  const CParagraph* const previous = at.GetParagraph().Previous();
  if (previous && previous->IsPrintCommand() && !was_command && at.IsLastParagraph()) return;
  if (previous) {
    JoinWithPreviousParagraph(at);
  } else if (!at.IsLastParagraph()) {
    CDocHandle next(at.GetDocument(), *at.GetParagraph().Next());
    JoinWithPreviousParagraph(next, true);
  }
  while (!was_command && at.IsPrintCommand() && at.StepParagraph(true)) {
  }
}

}  // namespace

void PressReturn(EditSession& edit) {
  ExpandTypedMacro(edit);
  if (!edit.typing.in_word) edit.GoOnToLiveEnd();
  CDocHandle& cursor = edit.cursor;
  if (cursor.IsPrintCommand() && cursor.GetParagraphFormat() == kAttachmentCommand) {
    OfferAttachment(edit);
  }
  if (edit.typing.plain) {
    FinishTypeText(edit);
  } else if (std::exchange(edit.typing.in_word, false)) {
    const bool is_live = edit.IsResting();
    DeleteWord(edit);
    if (is_live) edit.Move([&] { cursor.MoveToDocumentEnd(); });
  } else if (PressReturnInAside(edit)) {
    edit.Show();
  } else if (cursor.IsAtDocumentEnd()) {
    edit.document().Get<UnfinishedText>().EndLine();
    const int format = edit.user().settings.document.default_pgh;
    const bool goes_on =
        edit.document().TakesLiveStrokes() && !IsForTestimony(edit.document(), format);
    ChangeParagraphStyle(edit, goes_on ? int{kContinuationStyle} : format);
    NoteBegunParagraph(edit);
  } else {
    edit.KeepColumn(0);
    MoveCursor(edit, CursorMove::kDown);
  }
}

void PressBackspace(EditSession& edit) {
  if (!edit.block.IsEmpty()) return PressDelete(edit);
  if (edit.DropOffer()) return;
  if (HasLostWord(edit)) return edit.window().Beep();  // he doesn't mean the one before it
  FindTypingPlace(edit);
  CDocHandle& cursor = edit.cursor;
  edit.typing.lacks_blank = false;
  const bool was_return = std::exchange(edit.typing.begins_line, false);
  if (was_return && !TakesTestimony(cursor)) return NoteTypingPlace(edit);
  if (cursor.IsBeforeParagraphStart()) {
    JoinParagraph(edit);
    return;
  }
  if (cursor.IsAtParagraphTextStart()) {
    const bool is_live = edit.IsResting();
    MoveCursor(edit, CursorMove::kHome);
    cursor.SetStaysAtEnd(is_live);
    return;
  }
  TypingState& typing = edit.typing;
  if (!typing.typed_word.empty()) typing.typed_word.pop_back();
  if (!typing.word.empty()) typing.word.pop_back();

  const bool mends_last_word =
      IsOnWord(cursor) && IsWordChar(cursor.GetPreviousChar()) && IsInLastWord(edit);
  edit.Type([&] {
    if (IsOnWord(cursor)) {
      DeleteGapBefore(cursor);
    } else {
      DeleteBefore(cursor, 1);
    }
  });
  // Whoever mends the first letter of the last word goes on with the rest of it.
  const bool is_at_start = cursor.IsAtParagraphTextStart() || !IsWordChar(cursor.GetPreviousChar());
  if (mends_last_word && is_at_start) return TypeOnWhereErased(edit, true);
  NoteErasedPlace(edit);
}

void PressDelete(EditSession& edit) {
  if (edit.DropOffer() || DropLostBlock(edit)) return;
  CDocHandle& cursor = edit.cursor;
  if (!edit.block.IsEmpty()) {
    DeleteBlock(edit);
  } else if (cursor.IsBeforeParagraphStart()) {
    JoinParagraph(edit);
  } else if (!cursor.IsAtParagraphEnd()) {
    const bool in_last_word = IsInLastWord(edit);
    const bool was_digit = IsDigitChar(cursor.GetChar());
    edit.Type([&] { DeleteChars(cursor, 1); });
    NoteOwnLetter(edit);
    TypeOnWhereErased(edit, in_last_word);
    // The right number may have to be looked up first.
    edit.typing.awaits_words = was_digit;
  }
}

void DeleteWord(EditSession& edit) {
  if (edit.DropOffer() || DropLostBlock(edit)) return;
  CDocHandle& cursor = edit.cursor;
  if (!edit.block.IsEmpty()) {
    DeleteBlock(edit);
    return;
  }
  if (cursor.IsBeforeParagraphStart() || cursor.IsAtParagraphEnd()) return;
  bool lacks_blank = edit.typing.lacks_blank;  // of the word that was deleted here before
  char16_t taken_mark = 0;
  edit.Change([&] {
    CDocHandle start(cursor);
    CDocHandle end(cursor);
    const int type = cursor.GetTextType();
    if (type == kUntranslated || type == kConflict || type == kFieldText) {
      ExtendOverRun(start, end);
    } else {
      const bool on_word = IsInReadWord(end);
      while (!end.IsAtParagraphEnd() && IsInReadWord(end) == on_word) end.MoveChars(1);
    }
    const bool whole_word = start.IsAtParagraphTextStart() || start.GetPreviousChar() == u' ';
    while (whole_word && !end.IsAtParagraphEnd() && end.GetChar() == u' ') end.MoveChars(1);
    edit.block.Set(start, end);
    edit.EraseBlock();

    if (!cursor.IsAtParagraphEnd() && IsOneOf(cursor.GetChar(), u".,?;:!\x10")) {
      taken_mark = TakeLeftMark(cursor);
      while (!cursor.IsAtParagraphTextStart() && cursor.GetPreviousChar() == u' ') {
        DeleteBefore(cursor, 1);
        lacks_blank = true;
      }
    } else if (!cursor.IsAtParagraphEnd() && cursor.GetChar() == u' ') {
      MoveWord(cursor, true);
    } else if (lacks_blank && IsOnWord(cursor)) {
      InsertTypedText(cursor, u" ", kTypedText);
      lacks_blank = false;
    }
  });
  edit.typing.lacks_blank = lacks_blank;
  edit.typing.taken_mark = taken_mark;
  TypeOnWhereErased(edit);
  edit.typing.awaits_words = true;
}

void DeleteLine(EditSession& edit) {
  edit.Change([&] {
    CDocHandle& cursor = edit.cursor;
    if (cursor.IsBeforeParagraphStart()) cursor.MoveToParagraphStart();
    cursor.MoveToLineStart();
    CDocHandle end(cursor);
    end.SetCharIndex(cursor.FindNextLineStart());
    NextSpeaker next(end);
    edit.block.Set(cursor, end);
    edit.EraseBlock();

    if (cursor.GetParagraphText().empty()) {
      RemoveEmptyParagraph(cursor);
    } else if (cursor.IsAtParagraphEnd()) {
      cursor.MoveChars(1);
    }
    next.Name();
    cursor.MoveToLineStart();
  });
}

void DeleteToEndOfLine(EditSession& edit) {
  edit.Change([&] {
    CDocHandle end(edit.cursor);
    end.MoveToLineEnd();
    edit.block.Set(edit.cursor, end);
    edit.EraseBlock();
  });
}

void DeleteToEndOfParagraph(EditSession& edit) {
  edit.Change([&] { DeleteToParagraphEnd(edit.cursor); });
}

void JoinParagraph(EditSession& edit) {
  CDocHandle& cursor = edit.cursor;
  if (cursor.IsAtDocumentEnd()) edit.TakeInWaitingWords();
  GoBackToSeenEnd(edit);
  CParagraph* const previous = FindParagraphAbove(cursor);
  if (!previous) return;
  if (IsLinelessFormat(edit.document(), *previous) && !cursor.IsLinelessFormat()) {
    // Joined to a header or footer, the text would disappear from the page.
    edit.window().Beep();
    return;
  }
  ExpandTypedMacro(edit);
  // What is deleted stands between two paragraphs, so Undo can part them though live text goes on.
  CDocHandle end(edit.document(), *previous);
  end.MoveToParagraphEnd();
  edit.block.Set(end, cursor);
  edit.Change([&] {
    // Whoever types a heading is back in it now.
    if (!FindParagraphAbove(cursor)) return;
    cursor.MoveToParagraphStart();
    if (!RemoveCommandBetween(cursor)) {
      TakeMarksUp(cursor);
      JoinWithPreviousParagraph(cursor);
      SpaceSeam(cursor);
    }
  });
  RefreshOutputs(cursor);
}

}  // namespace quorvex
