#include "editor/blocks/marking.h"

#include <utility>

#include "core/prompts.h"
#include "core/text/chars.h"
#include "document/editing/delete_range.h"
#include "document/editing/text_edit.h"
#include "document/model/word_moves.h"
#include "string_ids/editor.h"

namespace quorvex {

namespace {

void MoveOverWord(CDocHandle& at) {
  while (IsOnWord(at)) at.MoveChars(1);
}

/// Moves from a blank to the end of the next word, and from a punctuation mark by one character.
void MoveOverNextWord(CDocHandle& at) {
  const bool on_blank = !at.IsAtParagraphEnd() && IsSpaceOrLockspace(at.GetChar());
  if (!on_blank && !IsOnWord(at)) {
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

/// Suppresses the progress window of a long deletion. While it is shown, live text would be written
/// and get into the undo step.
class WithoutProgress final : public Prompts {
 public:
  WithoutProgress() : others_(Prompts::Get()), use_(*this) {}

  int ShowAlert(int id, Buttons buttons, std::string_view extra) override {
    return others_.ShowAlert(id, buttons, extra);
  }
  int ShowText(std::string_view text, Buttons buttons) override {
    return others_.ShowText(text, buttons);
  }
  bool AskForText(int prompt_id, std::string& text, std::string_view extra) override {
    return others_.AskForText(prompt_id, text, extra);
  }
  int PickFromList(int prompt_id, const std::vector<std::string>& items) override {
    return others_.PickFromList(prompt_id, items);
  }
  std::unique_ptr<Progress> StartProgress(int, int, bool) override { return nullptr; }

 private:
  Prompts& others_;
  Replacement use_;
};

/// Deletes text. Its strokes stay, since a running translation counts on every one; otherwise those
/// of whole paragraphs are deleted too. What is left of the last translation keeps its own strokes.
void EraseText(CDocHandle& start, CDocHandle& end) {
  const WithoutProgress quiet;
  const int behind = end.GetStrokeRange().count;
  const int strokes = DeleteRange(start, end, start.GetDocument().TakesLiveStrokes());
  if (strokes <= 0) return;
  InsertStrokeCountCode(start, strokes - behind);
  InsertStrokeCountCode(start, behind);
}

/// Deletes text from the start of a paragraph up to `end`. The rest of the last paragraph keeps its
/// own label, since it is that speaker's.
void EraseParagraphsBefore(CDocHandle& start, CDocHandle& end) {
  start.MoveToParagraphStart();
  start.SkipToTextChar();
  if (end.IsBeforeParagraphStart()) end.MoveToParagraphStart();
  end.SkipToTextChar();
  ParagraphAttributes remaining = end.GetParagraph().attributes();
  const AirMark label = end.GetParagraph().air().label();
  EraseText(start, end);
  CParagraph& paragraph = start.GetParagraph();
  // These two depend on the text before the rest, from which its codes go on counting.
  remaining.strokes = paragraph.GetStrokes();
  remaining.font = paragraph.GetFont();
  paragraph.SetAttributes(remaining);
  paragraph.SetLabelAirMark(label);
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
  while (IsOnWord(at) && !at.IsAtParagraphTextStart() && IsWordChar(at.GetPreviousChar())) {
    at.MoveChars(-1);
  }
  edit.block.Set(at, edit.block.moving_end());
  edit.Show();
}

void MarkWord(EditSession& edit) {
  edit.Move([&] {
    CDocHandle start(edit.cursor);
    while (!start.IsAtParagraphTextStart() && !start.IsBeforeParagraphStart() &&
           IsWordChar(start.GetPreviousChar())) {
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

void EraseBlock(EditSession& edit) {
  edit.Change([&] {
    const TextBlock block = std::exchange(edit.block, {});
    if (block.IsEmpty()) return;
    CDocHandle start(block.start());
    CDocHandle end(block.end());
    start.SkipToTextChar();
    end.SkipToTextChar();
    const bool leaves_rest = block.EndsBeforeParagraph() || !end.IsAtParagraphEnd();
    if (block.TakesFirstLabel() && !block.IsInOneParagraph() && leaves_rest) {
      EraseParagraphsBefore(start, end);
    } else {
      if (block.EndsBeforeParagraph()) {
        end.StepParagraph(false);
        end.MoveToParagraphEnd();
      }
      EraseText(start, end);
    }
    edit.PlaceCursor(start);
  });
}

bool DeleteBlock(EditSession& edit) {
  if (!ConfirmBlockDeletion(edit)) return false;
  EraseBlock(edit);
  return true;
}

}  // namespace quorvex
