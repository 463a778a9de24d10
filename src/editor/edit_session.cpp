#include "editor/edit_session.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/edit_places.h"
#include "document/editing/letter_case.h"
#include "document/editing/pending_changes.h"
#include "document/editing/typing_gap.h"
#include "document/editing/unfinished_text.h"
#include "document/job/statistics.h"
#include "document/model/word_moves.h"
#include "document/sharing/moved_cursors.h"
#include "editor/blocks/erase_block.h"
#include "editor/edit_observer.h"
#include "editor/typing/live_typing.h"
#include "editor/typing/seen_end.h"
#include "editor/typing/typing_together.h"
#include "settings/values/paragraph_format.h"
#include "string_ids/editor.h"

namespace quorvex {

namespace {

constexpr std::size_t kJumps = 5;
constexpr int kLinesInSight = 5;

/// Sets a flag and resets it at the end, even if the work throws. Otherwise the next command would
/// count as a part of this one.
class FlagWhileRunning {
 public:
  explicit FlagWhileRunning(bool& flag) : flag_(flag) { flag_ = true; }
  ~FlagWhileRunning() { flag_ = false; }

 private:
  bool& flag_;
};

/// The column of the position, counted from the left edge of the text.
int GetColumnOf(const CDocHandle& at) {
  if (at.IsBeforeParagraphStart()) return 0;
  const std::u16string before =
      at.GetParagraph().GetPlainText(at.GetLineStart(), at.GetCharIndex());
  return at.GetLineColumn() + static_cast<int>(before.size());
}

}  // namespace

EditSession::EditSession(CEngDoc& document, EditWindow& window, CUserSet& user)
    : cursor(document.edit_position()),
      user_(user),
      window_(window),
      shown_revision_(document.revision()) {
  if (cursor.GetCharIndex() > cursor.GetParagraphLength()) cursor.MoveToParagraphEnd();
  cursor.SkipToTextChar();
  if (!document.cursor()) document.SetCursor(&cursor);
  document.Get<MovedCursors>().Add(cursor);
  document.Get<KeptPlaces>().Add(*this);
}

EditSession::~EditSession() {
  document().Get<MovedCursors>().Remove(cursor);
  document().Get<KeptPlaces>().Remove(*this);
  EditWatch::Tell(*this, &EditObserver::OnClosing);
  document().edit_position() = cursor;
  if (document().cursor() == &cursor) document().SetCursor(nullptr);
}

EditWindow& EditSession::NoWindow() {
  static EditWindow none;
  return none;
}

// Commands ----------------------------------------------------------------------------------------

void EditSession::Change(const Work& work) { Run(Kind::kChange, work); }
void EditSession::Move(const Work& work) { Run(Kind::kMove, work); }
void EditSession::Type(const Work& work) { Run(Kind::kTyping, work); }

void EditSession::Run(Kind kind, const Work& work) {
  if (in_command_) {
    const auto recording = RecordUndo(kind);
    work();
    cursor.SkipToTextChar();
    return;
  }
  bool is_at_live_end = false;
  if (kind != Kind::kTyping) {
    if (typing.finish_word) typing.finish_word(*this);
    const bool sees_last_words = kind == Kind::kMove ? cursor.IsLastParagraph()
                                                     : block.IsEmpty() && cursor.IsAtDocumentEnd();
    if (sees_last_words && kind == Kind::kChange && document().translation()) {
      document().translation()->TakeInSpokenWords();
    }
    if (sees_last_words) TakeInWaitingWords();
    if (kind == Kind::kMove) cursor = GetCaretPlace(*this);
    const bool is_in_aside = kind == Kind::kChange && GoBackToAside(*this);
    EndTyping();
    if (kind == Kind::kChange) typing.by_line.reset();
    is_at_live_end = kind == Kind::kChange && (is_in_aside || cursor.IsAtDocumentEnd());
  }
  cursor.SetStaysAtEnd(false);
  const std::uint64_t revision = document().revision();
  if (kind != Kind::kMove) document().Get<EditPlaces>().OnChanging(cursor.GetParagraph());
  {
    const FlagWhileRunning running(in_command_);
    const auto recording = RecordUndo(kind);
    has_selected_ = false;
    work();
    AfterCursorMove(kind);
    if (kind == Kind::kMove) document().Get<UnfinishedText>().OnCursorMoved(cursor);
  }
  if (is_at_live_end || (kind != Kind::kTyping && cursor.IsAtDocumentEnd())) TypeOnInAside(*this);
  if (document().revision() != revision) {
    // Going somewhere is no edit of that place, though it may finish one or bring a capital.
    if (kind != Kind::kMove) document().Get<EditPlaces>().OnChanged(cursor);
    EditWatch::Tell(*this, &EditObserver::OnTextChanged);
  }
  if (kind != Kind::kTyping) NoteStandingPlace(*this);
  Show();
}

void EditSession::AfterCursorMove(Kind kind) {
  cursor.SkipToTextChar();
  CapitalizeAtCursor();
  SendParagraphAttributes(cursor);
  if (has_selected_) return;
  if (kind != Kind::kChange && marking) {
    block.ExtendTo(cursor);
  } else if (kind != Kind::kMove || !keeps_block) {
    ClearBlock();
  }
}

void EditSession::CapitalizeAtCursor() {
  if (!settings().autocap || IsUpperLetter(cursor.GetChar()) || !IsSentenceStart(cursor)) return;
  const auto recording = IsBeingWritten() ? nullptr : document().Get<UndoHistory>().RecordMore();
  CapitalizeSentenceStart(cursor);
}

void EditSession::Show() {
  if (in_command_) return;
  if (!document().cursor()) document().SetCursor(&cursor);
  if (shown_revision_ != document().revision()) {
    ResetStatistics(document(), true);
    document().UpdateAllViews(UpdateHint::kLayout, &cursor);
    shown_revision_ = document().revision();
  }
  window_.ShowCursor(std::exchange(scroll_, ScrollWish::kKeepInSight));
  EditWatch::Tell(*this, &EditObserver::OnCursorMoved);
}

void EditSession::Refuse(int reason, const std::u16string& extra) {
  if (!document().TakesLiveStrokes()) {
    ShowAlert(reason, Buttons::kOk, extra);
    return;
  }
  std::string text = LoadResString(reason);
  text.resize(std::min(text.find('|'), text.size()));  // the code behind it is for boxes
  ReplaceAll(text, "%s", WStringToStdString(extra));
  window_.Beep();
  window_.ShowMessage(text);
}

// Undo --------------------------------------------------------------------------------------------

/// Whether a translation is writing in the cursor's paragraph.
bool EditSession::IsBeingWritten() const {
  if (!document().TakesLiveStrokes()) return false;
  if (document().IsSessionGuest()) return cursor.IsLastParagraph();
  const CDocHandle* const writing = document().translation()->GetWritingPosition();
  return writing && writing->paragraph() == cursor.paragraph();
}

std::unique_ptr<UndoHistory::Recording> EditSession::RecordUndo(Kind kind) {
  UndoHistory& history = document().Get<UndoHistory>();
  if (kind == Kind::kMove || history.IsRecording()) return nullptr;
  document().WarnReadOnly();
  PushJumpHistory();
  // Live text would get into the step or make undoing it impossible. A change of several paragraphs
  // is recorded all the same, since it may delete whole pages.
  const bool spans_paragraphs = block.Exists() && !block.IsInOneParagraph();
  if (IsBeingWritten() && !spans_paragraphs)
    return history.Record(cursor, UndoHistory::Step::kFinal);
  return history.Record(
      cursor, kind == Kind::kTyping ? UndoHistory::Step::kTyping : UndoHistory::Step::kNew);
}

bool EditSession::Undo() {
  if (DropOffer()) return true;
  UndoHistory& history = document().Get<UndoHistory>();
  if (history.IsEmpty() || history.IsRecording()) return false;
  EndTyping();
  typing.by_line.reset();
  cursor.SetStaysAtEnd(false);
  ClearBlock();
  const std::optional<CDocHandle> at = history.Undo();
  if (at) {
    MoveCursorTo(*at);
    cursor.SkipToTextChar();
    EditWatch::Tell(*this, &EditObserver::OnTextChanged);
  }
  // Shown without a command, which might give the restored text a capital at the cursor.
  Show();
  if (!at) {  // no alert, which would take the next keys from whoever types at the live end
    window_.Beep();
    window_.ShowMessage(
        LoadResString(history.IsEmpty() ? str::kCannotUndo : str::kCannotUndoButEarlier));
  }
  return at.has_value();
}

bool EditSession::PutBack(const std::string& passage) {
  if (!document().Get<UndoHistory>().PutBack(passage, cursor)) return false;
  EndTyping();
  ClearBlock();
  cursor.SkipToTextChar();
  // Typing goes on behind whole paragraphs, too.
  CDocHandle end(document(), FindFirstAbove(cursor));
  if (cursor.IsAtParagraphTextStart() && end.StepParagraph(false)) {
    end.MoveToParagraphEnd();
    cursor = end;
  }
  EditWatch::Tell(*this, &EditObserver::OnTextChanged);
  Show();
  return true;
}

// The cursor --------------------------------------------------------------------------------------

void EditSession::PlaceCursor(const CDocHandle& at) {
  if (at.paragraph() != cursor.paragraph()) LeaveParagraph(cursor);
  cursor = at;
}

void EditSession::MoveCursorTo(const CDocHandle& at) {
  if (std::abs(at.GetAbsLine() - cursor.GetAbsLine()) > kLinesInSight) {
    scroll_ = ScrollWish::kNearTop;
  }
  PlaceCursor(at);
}

void EditSession::Select(const CDocHandle& anchor, const CDocHandle& moving_end) {
  block.Set(anchor, moving_end);
  marking = false;
  has_selected_ = true;
}

void EditSession::ClearBlock() {
  block.Clear();
  marking = false;
}

void EditSession::EraseBlock() {
  Change([&] {
    const TextBlock erased = std::exchange(block, {});
    if (erased.IsEmpty()) return;
    // What is typed instead doesn't go on with a word that has come in front of it.
    const bool is_behind_others = EndsWordOfOthers(erased.start());
    PlaceCursor(EraseTextOf(erased));
    is_behind_others ? typing.own_letter.reset() : NoteOwnLetter(*this);
  });
}

void EditSession::TakeInWaitingWords() {
  TranslationSink* const translation = document().translation();
  if (!translation || in_command_) return;
  const bool is_at_end = block.IsEmpty() && cursor.IsAtDocumentEnd() && !IsResting();
  translation->WriteWaitingWords();
  if (is_at_end) cursor.MoveToDocumentEnd();
}

void EditSession::RestAtLiveEnd() {
  // Whoever is typing a heading stays in that anyway.
  if (in_command_ || !block.IsEmpty() || typing.is_typist_here) return;
  // In front of a word he may as well begin a paragraph with it.
  const bool is_before_word = IsOnWord(cursor) && !IsWordChar(cursor.GetPreviousChar());
  cursor.SetStaysAtEnd(IsInLastWord(*this) && !is_before_word);
}

void EditSession::GoOnToLiveEnd() {
  if (!IsResting()) return;
  typing.in_word = false;
  cursor.SetStaysAtEnd(false);
  cursor.MoveToDocumentEnd();
}

std::vector<CDocHandle> EditSession::GetPlaces() const {
  if (!block.IsEmpty()) return {cursor, block.anchor(), block.moving_end()};
  const bool goes_along = cursor.IsAtDocumentEnd() && !IsResting();
  return goes_along ? std::vector<CDocHandle>() : std::vector{cursor};
}

void EditSession::SetPlaces(const std::vector<CDocHandle>& places) {
  cursor = places[0];
  if (block.Exists() && places.size() == 3) block.Set(places[1], places[2]);
}

void EditSession::EndTyping() {
  document().Get<UndoHistory>().EndTyping();
  document().Get<TypingGap>().OnTypingEnds();
  typing.in_word = typing.goes_on = typing.took_capital = typing.is_typist_here = false;
  typing.begins_line = typing.is_behind_return = typing.lacks_blank = false;
  typing.awaits_words = false;
  typing.taken_mark = 0;
  typing.brought_blanks = 0;
  typing.is_beside_others = typing.has_parted = false;
  typing.own_letter.reset();
  typing.word.clear();
  typing.offered.clear();
}

bool EditSession::DropOffer() {
  if (typing.offered.empty()) return false;
  typing.offered.clear();
  Show();
  return true;
}

// Places ------------------------------------------------------------------------------------------

void EditSession::PushJumpHistory() {
  // Stored positions move with the text that is typed, so a run of typing adds only one.
  if (!jump_history_.empty() && jump_history_.back() == cursor) return;
  jump_history_.push_back(cursor);
  if (jump_history_.size() > kJumps) jump_history_.pop_front();
}

bool EditSession::GoToLastEditPoint() {
  if (jump_history_.empty()) return false;
  const CDocHandle place = jump_history_.back();
  jump_history_.pop_back();
  Move([&] { MoveCursorTo(place); });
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
