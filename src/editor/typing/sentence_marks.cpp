#include "editor/typing/sentence_marks.h"

#include "core/text/chars.h"
#include "document/editing/text_edit.h"
#include "document/model/abbreviations.h"
#include "document/model/word_moves.h"
#include "editor/cursor_moves.h"
#include "editor/typing/typed_text.h"

namespace quorvex {

namespace {

constexpr std::u16string_view kOldMarks = u".?!-,;:\x10";

/// Whether a sentence in brackets ends here. "(He nods.)" has its mark inside the brackets, "ten
/// (10)." behind them.
bool FollowsBracketedSentence(CDocHandle at) {
  if (!IsClosingBracket(at.GetPreviousChar())) return false;
  at.MoveChars(-1);
  return !at.IsAtParagraphTextStart() && IsOneOf(at.GetPreviousChar(), u".?!") &&
         !FollowsAbbreviation(at);
}

/// Removes the marks at the end of a paragraph, and moves the position to where the new one
/// belongs: inside quotation marks, but behind characters of the last word such as "%".
void RemoveEndMarks(CDocHandle& at) {
  while (!at.IsAtParagraphTextStart() && !FollowsAbbreviation(at)) {
    const char16_t before = at.GetPreviousChar();
    const bool is_passed = before == u' ' || IsOneOf(before, kOldMarks) || before == u'"' ||
                           IsClosingQuote(before) || FollowsBracketedSentence(at);
    if (!is_passed) break;
    at.MoveChars(-1);
  }
  CDocHandle rest(at);
  for (rest.SkipToTextChar(); !rest.IsAtParagraphEnd(); rest.SkipToTextChar()) {
    if (IsOneOf(rest.GetChar(), kOldMarks)) {
      DeleteChars(rest, 1);
    } else {
      rest.MoveChars(1);
    }
  }
  at.SkipToTextChar();
}

}  // namespace

void EndSentence(EditSession& edit, char16_t mark) {
  edit.Change([&] {
    // Whoever was named last has no sentence yet: the mark is for the one before him.
    CDocHandle& cursor = edit.cursor;
    const bool is_silent = edit.document().TakesLiveStrokes() && cursor.IsLastParagraph() &&
                           cursor.GetParagraphText().empty();
    if (is_silent && cursor.StepParagraph(false)) {
      cursor.MoveToParagraphEnd();
      EndSentence(edit, mark);
      cursor.MoveToDocumentEnd();
      return;
    }
    edit.block.Clear();
    CDocHandle at(edit.cursor);
    if (at.IsBeforeParagraphStart()) at.MoveToParagraphStart();
    const CDocHandle before(at);
    MoveToNextSentence(at, edit.user());
    const bool is_last_of_paragraph = at.paragraph() != before.paragraph() || at.IsAtParagraphEnd();
    if (!is_last_of_paragraph) {
      edit.PlaceCursor(at);
      if (IsOnWord(at) && InsertTypedChar(edit, mark, MarkToggle::kNever)) return;
    }

    if (is_last_of_paragraph) {
      at = before;
      at.MoveToParagraphEnd();
      RemoveEndMarks(at);
      edit.PlaceCursor(at);
    }
    if (mark == u'.' && FollowsAbbreviation(edit.cursor)) return;
    if (mark == u'-' && !edit.cursor.IsAtParagraphEnd() && edit.cursor.GetChar() == u')') {
      edit.cursor.MoveChars(1);
    }
    InsertTextAtCursor(edit, mark == u'-' ? std::u16string(u"\x10--") : std::u16string(1, mark));
  });
}

void InsertLockspace(EditSession& edit) {
  edit.Change([&] {
    if (!edit.block.IsEmpty()) {
      InsertTypedChar(edit, u'~');
      return;
    }
    CDocHandle& cursor = edit.cursor;
    const std::u16string lockspace(1, kLockSpace);
    if (!IsOnWord(cursor) || cursor.GetPreviousChar() != u' ') {
      InsertTextAtCursor(edit, lockspace);
      return;
    }
    cursor.MoveChars(-1);
    DeleteChars(cursor, 1);
    InsertTextAtCursor(edit, lockspace);
    MoveWord(cursor, true);
  });
}

void InsertTab(EditSession& edit) { InsertTextAtCursor(edit, std::u16string(1, kTab)); }

void MakeLiteral(EditSession& edit) {
  edit.Change([&] {
    CDocHandle on(edit.block.Exists() ? edit.block.start() : edit.cursor);
    InsertTypedText(on, std::u16string(1, kLiteralOn), on.GetTextType());
    CDocHandle off(edit.block.Exists() ? edit.block.end() : on);
    InsertTypedText(off, std::u16string(1, kLiteralOff), off.GetTextType());
    edit.PlaceCursor(off);
  });
}

}  // namespace quorvex
