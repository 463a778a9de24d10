#include "editor/edit_session.h"

#include <algorithm>
#include <cstdlib>

#include "core/text/chars.h"
#include "document/editing/letter_case.h"
#include "document/editing/pending_changes.h"
#include "document/job/statistics.h"
#include "editor/blocks/marking.h"
#include "editor/cursor_moves.h"
#include "editor/realtime_refresh.h"

namespace quorvex {

namespace {

constexpr std::size_t kJumps = 5;
constexpr int kLinesInSight = 5;

}  // namespace

EditSession::EditSession(CEngDoc& document, EditHost& host, CUserSet& user)
    : cursor(document.edit_position()),
      user_(user),
      host_(host),
      shown_revision_(document.revision()) {
  if (cursor.GetCharIndex() > cursor.GetParagraphLength()) cursor.MoveToParagraphEnd();
  cursor.SkipToTextChar();
  if (!document.cursor()) document.SetCursor(&cursor);
}

EditSession::~EditSession() {
  document().edit_position() = cursor;
  if (document().cursor() == &cursor) document().SetCursor(nullptr);
}

// Undo --------------------------------------------------------------------------------------------

/// A translation is writing in the cursor's paragraph.
bool EditSession::IsBeingWritten() const {
  if (!document().IsRealtimeAttached()) return false;
  const CDocHandle* const writing = document().translation()->GetWritingPosition();
  return writing && writing->paragraph() == cursor.paragraph();
}

std::unique_ptr<UndoHistory::Recording> EditSession::RecordUndo(UndoHistory::Step step) {
  document().WarnReadOnly();
  PushJumpHistory();
  // Live text would come into the step or make it worthless. What spans paragraphs is kept even so:
  // pages may go at once.
  const bool spans_paragraphs = block.Exists() && !block.IsInOneParagraph();
  if (IsBeingWritten() && !spans_paragraphs) return nullptr;
  return document().Get<UndoHistory>().Record(cursor, step);
}

bool EditSession::Undo() {
  EndTyping();
  typing.suggested = false;
  block.Clear();
  marking = false;
  const auto at = document().Get<UndoHistory>().Undo();
  if (!at) return false;
  MoveCursorTo(*at);
  cursor.SkipToTextChar();
  // Without a capital at the cursor: the text is as it was.
  Show(ScrollWish::kKeepInSight);
  return true;
}

// The cursor --------------------------------------------------------------------------------------

void EditSession::PlaceCursor(const CDocHandle& at) {
  if (at.paragraph() != cursor.paragraph()) {
    RefreshOutputs(cursor);
    SendPendingChanges(cursor);
  }
  cursor = at;
}

void EditSession::MoveCursorTo(const CDocHandle& at) {
  if (std::abs(at.GetAbsLine() - cursor.GetAbsLine()) > kLinesInSight) {
    scroll_ = ScrollWish::kNearTop;
  }
  PlaceCursor(at);
}

void EditSession::EndTyping() {
  document().Get<UndoHistory>().EndTyping();
  typing.in_word = false;
  typing.word.clear();
}

void EditSession::BeginMove() {
  EndTyping();
  if (!typing.suggested) return;
  typing.suggested = false;
  EraseBlock(*this);
}

void EditSession::AfterCursorMove(ScrollWish scroll) {
  cursor.SkipToTextChar();
  CapitalizeAtCursor();
  SendParagraphAttributes(cursor);
  if (marking) {
    block.ExtendTo(cursor);
  } else if (!keeps_block) {
    block.Clear();
  }
  Show(scroll);
}

void EditSession::CapitalizeAtCursor() {
  if (!settings().autocap || IsUpperLetter(cursor.GetChar()) || !IsSentenceStart(cursor)) return;
  const auto recording = IsBeingWritten() ? nullptr : document().Get<UndoHistory>().RecordMore();
  CapitalizeSentenceStart(cursor);
}

void EditSession::Show(ScrollWish scroll) {
  if (!document().cursor()) document().SetCursor(&cursor);
  if (shown_revision_ != document().revision()) {
    ResetStatistics(document(), true);
    document().UpdateAllViews(UpdateHint::kLayout, &cursor);
    shown_revision_ = document().revision();
  }
  const ScrollWish jump = std::exchange(scroll_, ScrollWish::kKeepInSight);
  host_.OnCursorMoved(scroll == ScrollWish::kKeepInSight ? jump : scroll);
}

// Places ------------------------------------------------------------------------------------------

void EditSession::PushJumpHistory() {
  // Positions move along with what is typed, so a run of typing leaves one.
  if (!jump_history_.empty() && jump_history_.back() == cursor) return;
  jump_history_.push_back(cursor);
  if (jump_history_.size() > kJumps) jump_history_.pop_front();
}

bool EditSession::GoToLastEditPoint() {
  if (jump_history_.empty()) return false;
  BeginMove();
  MoveCursorTo(jump_history_.back());
  jump_history_.pop_back();
  AfterCursorMove();
  return true;
}

int EditSession::GetColumn() const {
  const bool still_there =
      column_.paragraph == cursor.GetParagraphId() && column_.index == cursor.GetCharIndex();
  return still_there ? column_.column : GetColumnOf(cursor);
}

void EditSession::KeepColumn(int column) {
  column_ = {column, cursor.GetParagraphId(), cursor.GetCharIndex()};
}

}  // namespace quorvex
