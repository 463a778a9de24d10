#include "editor/blocks/marking.h"

#include <utility>

#include "core/prompts.h"
#include "core/text/chars.h"
#include "document/editing/split_join.h"
#include "document/model/word_moves.h"
#include "editor/typing/live_typing.h"
#include "editor/typing/typing_together.h"
#include "string_ids/editor.h"

namespace quorvex {

namespace {

void MoveOverWord(CDocHandle& at) {
  while (IsInReadWord(at)) at.MoveChars(1);
}

/// Moves from a blank to the end of the next word, and from a punctuation mark by one character.
void MoveOverNextWord(CDocHandle& at) {
  const bool on_blank = !at.IsAtParagraphEnd() && IsSpaceOrLockspace(at.GetChar());
  if (!on_blank && !IsInReadWord(at)) {
    at.MoveChars(1);
    return;
  }
  if (on_blank) MoveWord(at, true);
  MoveOverWord(at);
}

/// Extends the block by the text that the cursor passes during `move`, or begins a block with it.
void MarkWhile(EditSession& edit, const EditSession::Work& move) {
  const CDocHandle anchor(edit.block.Exists() ? edit.block.anchor() : edit.cursor);
  move();
  edit.cursor.SkipToTextChar();
  edit.Select(anchor, edit.cursor);
}

}  // namespace

void MarkBlock(EditSession& edit) {
  edit.Move([&] {
    CDocHandle& cursor = edit.cursor;
    if (!edit.marking) edit.block.Clear();
    const CDocHandle before(cursor);
    if (edit.block.Exists()) {
      MoveOverNextWord(cursor);
    } else {
      edit.block.Start(cursor);
      edit.marking = true;
      if (!cursor.IsBeforeParagraphStart()) MoveOverWord(cursor);
    }
    if (cursor == before) {
      // The label doesn't count as a character.
      if (cursor.IsBeforeParagraphStart()) cursor.MoveToParagraphStart();
      cursor.SkipToTextChar();
      cursor.MoveChars(1);
    }
  });
}

void MarkAndMove(EditSession& edit, CursorMove move) {
  edit.Move([&] { MarkWhile(edit, [&] { MoveCursor(edit, move); }); });
}

void MarkBack(EditSession& edit) {
  if (!edit.block.Exists()) return;
  edit.EndTyping();
  const CDocHandle before(edit.block.anchor());
  CDocHandle at(before);
  at.MoveChars(-1);
  if (IsSpaceOrLockspace(at.GetChar())) at.MoveChars(-1);
  while (IsInReadWord(at) && !at.IsAtParagraphTextStart() && FollowsReadWord(at)) at.MoveChars(-1);
  edit.block.Set(at, edit.block.moving_end());
  edit.Show();
}

void MarkWord(EditSession& edit) {
  edit.Move([&] {
    CDocHandle start(edit.cursor);
    while (!start.IsAtParagraphTextStart() && !start.IsBeforeParagraphStart() &&
           FollowsReadWord(start)) {
      start.MoveChars(-1);
    }
    edit.block.Start(start);
    MarkWhile(edit, [&] { MoveOverWord(edit.cursor); });
  });
}

void ClickAt(EditSession& edit, const CDocHandle& at, bool extend) {
  edit.PushJumpHistory();
  edit.EndTyping();  // a click must not expand a macro's name that was just typed
  if (extend) {
    DragTo(edit, at);
    return;
  }
  edit.Move([&] {
    edit.ClearBlock();
    edit.PlaceCursor(at);
  });
  edit.RestAtLiveEnd();
}

void DragTo(EditSession& edit, const CDocHandle& at) {
  edit.Move([&] { MarkWhile(edit, [&] { edit.PlaceCursor(at); }); });
}

void EndDrag(EditSession& edit) {
  if (!edit.block.Exists() || !edit.block.IsEmpty()) return;
  edit.block.Clear();
  edit.Show();
}

// Deleting ----------------------------------------------------------------------------------------

bool ConfirmBlockDeletion(const EditSession& edit) {
  constexpr int kLinesWithoutQuestion = 5;
  const TextBlock& block = edit.block;
  if (block.IsEmpty()) return false;
  if (block.IsInOneParagraph()) return true;
  return block.end().GetAbsLine() - block.start().GetAbsLine() <= kLinesWithoutQuestion ||
         ShowAlert(str::kDeleteThatMuch, Buttons::kYesNo) == Answer::kYes;
}

void EraseForWriting(EditSession& edit) {
  edit.marking = false;
  const bool is_label = edit.block.IsInOneParagraph() && GetBlockText(edit.block).empty();
  if (!is_label) return edit.EraseBlock();
  edit.ClearBlock();
  if (edit.cursor.IsBeforeParagraphStart()) edit.cursor.MoveToParagraphStart();
}

bool DropLostBlock(EditSession& edit) {
  if (!HasBlockOfOthers(edit)) return false;
  edit.Move([&] { LeaveBlockToOthers(edit); });
  NoteOwnLetter(edit);
  return true;
}

bool DeleteBlock(EditSession& edit) {
  if (!ConfirmBlockDeletion(edit)) return false;
  const TextBlock& block = edit.block;
  const bool takes_break = !block.IsInOneParagraph() && block.end().IsAtParagraphTextStart() &&
                           !block.EndsBeforeParagraph();
  edit.Change([&] {
    edit.EraseBlock();
    if (!takes_break) return;
    // No blank stands at the end of a paragraph.
    SpaceSeam(edit.cursor);
  });
  TypeOnWhereErased(edit);
  edit.typing.awaits_words = true;
  return true;
}

}  // namespace quorvex
