// Strokes that are on record but have no text when a session begins: those that a crash has left
// behind, and those that come while the session is still starting.

#include "core/log.h"
#include "translation/session/live_mark.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

int CountStrokesWithoutText(CEngDoc& document) {
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  return end.GetStrokeCount() - end.GetStrokeRange().end();
}

/// A session begins with a capital, but a crash hasn't ended the sentence.
void GoOnWithSentence(const CParagraph& paragraph, TranState& state) {
  const std::u16string text = paragraph.GetPlainText();
  const std::size_t last = text.find_last_not_of(u" \"')]\u2019\u201D");
  if (last == text.npos || paragraph.IsPrintCommand()) return;
  if (std::u16string_view(u".?!").find(text[last]) != text.npos) return;
  state.previous = {};
  state.previous.code = TranCode::kText;
  state.SetSentenceBegins(false);
}

}  // namespace

void CTranThread::FindWhereToGoOn() {
  const bool is_realtime = mode() == TranslationMode::kRealtime;
  const std::optional<int> missed =
      is_realtime ? FindMissedNotes(document_, *notes_) : std::nullopt;
  interrupted_ = missed.has_value();
  // Else every new word of the paragraph would stand on an earlier stroke than its own.
  if (!interrupted_) CountRestOfStrokes();
  if (!is_realtime) return;
  next_note_ = missed.value_or(notes_->GetStrokeCount());
  MarkAsLive(next_note_);
  notes_->on_moved = [weak = weak_from_this()] {
    const auto session = weak.lock();
    if (!session) return;
    const int translated =
        session->notes_->GetStrokeCount() - static_cast<int>(session->early_strokes_.size());
    session->MarkAsLive(session->running_ ? translated : session->next_note_);
  };
}

void CTranThread::MarkAsLive(int first_note) {
  const std::filesystem::path& notes = notes_->path();
  SetLiveMark(document_, first_note, notes == request_.notes ? std::filesystem::path() : notes);
}

/// Translates what the interrupted session had no time for.
void CTranThread::CatchUp() {
  {
    const PassGuard pass(*this);
    GoOnWithSentence(document_.GetLastParagraph(), stage_.EditState());
    pending_.PutBack(CountStrokesWithoutText(document_));
    TimedStroke stroke;
    const int end = notes_->GetStrokeCount() - static_cast<int>(early_strokes_.size());
    for (; next_note_ < end && notes_->ReadStroke(next_note_, stroke); ++next_note_) {
      pending_.RecordPendingStroke(stroke);
    }
    pending_.EndWord();
  }
  if (pending_.empty()) return;
  WriteLog("Realtime was interrupted; " + std::to_string(pending_.size()) + " strokes follow now.");
  catching_up_ = true;
  FlushPending();
  catching_up_ = false;
  LeaveStrokeMode();
}

/// They are translated in their turn when the session runs.
void CTranThread::NoteEarlyStrokes() {
  while (const std::optional<TimedStroke> stroke = FetchStroke()) early_strokes_.push_back(*stroke);
}

}  // namespace quorvex
