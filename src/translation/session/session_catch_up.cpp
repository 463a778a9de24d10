// Strokes that are on record but have no text when a session begins: those that a crash has left
// behind, and those that come while the session is still starting.

#include "core/log.h"
#include "settings/user_set.h"
#include "translation/session/live_mark.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

int CountStrokesWithoutText(CEngDoc& document) {
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  return end.GetStrokeCount() - end.GetStrokeRange().end();
}

/// The begin of a question waits for its first word and is translated again. So are the strokes for
/// modes behind it, or the modes would be gone.
void RepeatModeStrokes(CEngDoc& document, const TranslationSettings& settings) {
  CParagraph& last = document.GetLastParagraph();
  int waiting = CountStrokesWithoutText(document);
  for (int i = last.GetUnitCount() - 1; i >= 0 && waiting > 0; --i) {
    ParagraphUnit unit = last.GetUnit(i);
    if (unit.IsCounted()) {
      --waiting;
    } else if (unit.mark == PendingStrokes::kCommand &&
               GetModeBehind(KeyBytes(unit.keys), StrokeMode::kNormal, settings) !=
                   StrokeMode::kNormal) {
      unit.mark = 0;
      last.SetUnit(i, unit);
    }
  }
}

}  // namespace

void CTranThread::FindWhereToGoOn() {
  const bool is_realtime = mode() == TranslationMode::kRealtime;
  const std::optional<int> missed =
      is_realtime ? FindMissedNotes(document_, *notes_) : std::nullopt;
  interrupted_ = missed.has_value();
  // Else every new word of the paragraph would stand on an earlier stroke than its own.
  interrupted_ ? RecallCommands() : CountRestOfStrokes();
  if (!is_realtime) return;
  next_note_ = missed.value_or(notes_->GetStrokeCount());
  begins_sitting_ = !interrupted_ && next_note_ > 0;
  MarkAsLive(next_note_);
  notes_->on_moved = [weak = weak_from_this()] {
    const auto session = weak.lock();
    if (!session) return;
    const int translated =
        session->notes_->GetStrokeCount() - static_cast<int>(session->early_strokes_.size());
    session->MarkAsLive(session->running_ ? translated : session->next_note_);
  };
}

/// The mode that the interrupted session was in, and the commands at its end: a delete stroke can
/// still take them back.
void CTranThread::RecallCommands() {
  RepeatModeStrokes(document_, user_.settings.translation);
  std::vector<ParagraphUnit> units;
  for (const CParagraph* at = &document_.GetFirstParagraph(); at; at = at->Next()) {
    units.insert(units.end(), at->units().all().begin(), at->units().all().end());
  }
  std::erase_if(units, [first = CountUnitsBeforeMark(document_),
                        place = std::size_t{0}](const ParagraphUnit& unit) mutable {
    return place++ < first || unit.mark == PendingStrokes::kCancelled;
  });
  for (int waiting = CountStrokesWithoutText(document_); waiting > 0 && !units.empty();) {
    if (units.back().IsCounted()) --waiting;
    units.pop_back();
  }
  StrokeMode mode = StrokeMode::kNormal;
  const ParagraphUnit* last_text = nullptr;  // none when a mode has begun behind it
  bool was_spelled = false;
  for (const ParagraphUnit& unit : units) {
    const std::string stroke = KeyBytes(unit.keys);
    const StrokeMode before = mode;
    if (unit.IsCounted()) {
      if (IsForSpelling(mode) && mode_endings_.contains(stroke)) mode = StrokeMode::kNormal;
      written_ = {};
      was_spelled = IsForSpelling(mode);
      last_text = &unit;
    } else {
      mode = GetModeBehind(stroke, before, user_.settings.translation);
      if (mode != before) last_text = nullptr;
      written_.AddCommand({}, {before, mode});
    }
  }
  // Whoever starts anew doesn't expect that testimony is typed away.
  stroke_mode_ = IsForTyping(mode) ? StrokeMode::kNormal : mode;
  // The next letter joins one that was spelled, in this mode or by an entry for it. The job's own
  // dictionaries are opened later.
  stage_.EditState().previous.glue =
      last_text != nullptr &&
      (was_spelled ||
       search_.FindInMain(KeyBytes(last_text->keys), last_text->layout).text.starts_with("{&"));
}

void CTranThread::MarkAsLive(int first_note) {
  const std::filesystem::path& notes = notes_->path();
  SetLiveMark(document_, first_note, notes == request_.notes ? std::filesystem::path() : notes);
}

/// Translates what the interrupted session had no time for.
void CTranThread::CatchUp() {
  {
    const PassGuard pass(*this);
    pending_.PutBack(CountStrokesWithoutText(document_));
    TimedStroke stroke;
    const int end = notes_->GetStrokeCount() - static_cast<int>(early_strokes_.size());
    for (; next_note_ < end && notes_->ReadStroke(next_note_, stroke); ++next_note_) {
      pending_.RecordPendingStroke(stroke, next_note_);
    }
    pending_.EndWord();
  }
  if (pending_.empty()) return;
  WriteLog("Realtime was interrupted; " + std::to_string(pending_.size()) + " strokes follow now.");
  catching_up_ = true;
  FlushPending();
  catching_up_ = false;
  if (IsForTyping(stroke_mode_)) LeaveStrokeMode();
}

/// They are translated in their turn when the session runs.
void CTranThread::NoteEarlyStrokes() {
  while (const std::optional<TimedStroke> stroke = FetchStroke()) early_strokes_.push_back(*stroke);
}

}  // namespace quorvex
