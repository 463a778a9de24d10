// What those who read along live get again: corrected paragraphs, and lines that have moved.

#include <algorithm>
#include <chrono>
#include <functional>
#include <set>
#include <vector>

#include "core/time/clock.h"
#include "document/editing/pending_changes.h"
#include "document/files/saving.h"
#include "realtime/air_lines.h"
#include "realtime/outputs.h"
#include "realtime/paragraph_refresh.h"
#include "translation/session/live_state.h"
#include "translation/tran_thread.h"

namespace quorvex {

void CTranThread::ResendParagraph(const CDocHandle& at) {
  RealtimeOutputs* const outputs = host_.outputs();
  if (outputs == nullptr || !stage_.IsSendingOutput()) return;
  moved_lines_.OnCorrected();
  const CDocHandle* const sent = stage_.GetUnsentStart();
  const ResentParagraphs resent = quorvex::ResendParagraph(*outputs, at, sent);
  if (resent.empty()) return;
  NoteResent(resent);
  ResendWrittenLine(sent, false);
  CheckAutoSave(document_, true);
}

void CTranThread::NoteResent(const std::vector<CParagraph*>& paragraphs) {
  for (CParagraph* const each : paragraphs) stage_.OnParagraphResent(*each);
}

bool CTranThread::RetransmitParagraph(const CDocHandle& at) {
  if (!host_.outputs() || !MaySendCorrections()) return false;
  const CDocHandle* const released = stage_.GetSentPosition();
  const bool is_going_out = released && released->paragraph() == at.paragraph();
  if (is_going_out) return false;
  const ResentParagraphs resent =
      quorvex::RetransmitParagraph(*host_.outputs(), at, stage_.GetUnsentStart());
  if (resent.empty()) return false;
  moved_lines_.OnCorrected();
  if (at.paragraph() != at_.paragraph()) {
    NoteResent(resent);
  } else if (HasEarlierText(at.GetParagraph())) {
    stage_.KeepUnsentText();  // live text goes on behind what viewers have got now
  } else {
    stage_.OnLineResent();
  }
  // The change log has to know, and what single viewers have missed is kept there, too.
  document_.MarkParagraphChanged(at.GetParagraphId());
  KeepMissedText(document_, *host_.outputs());
  KeepStateNow();
  return true;
}

/// Whether somebody may go on typing in the paragraph with the cursor. Reporters also correct a
/// word and write on for an hour without moving the cursor.
bool CTranThread::IsBeingTyped(const CParagraph& paragraph) {
  constexpr auto kDone = std::chrono::seconds(10);
  const auto now = Clock::Get().Steady();
  const std::u16string& text = paragraph.GetText();
  if (typed_.id != paragraph.GetId() || typed_.text != text) {
    typed_ = {paragraph.GetId(), text, now};
  }
  return now - typed_.since < kDone;
}

/// Whether nobody has written for a while. Attorneys read the last words all through lunch, so
/// their corrections can't wait for the next paragraph.
bool CTranThread::IsAtRest() const {
  return pending_.empty() && recording_.GetSilence() > std::chrono::seconds(10);
}

/// After a crash viewers may have text that isn't written again yet, and what outputs held then
/// goes out first: behind a correction, which has it too, it would come twice. While output is off,
/// a paragraph also holds what somebody has typed in place of deleted words, and may take out
/// again.
bool CTranThread::MaySendCorrections() const {
  return stage_.IsSendingOutput() && !source_.IsCatchingUp() && !repeated_notes_;
}

/// Whether a correction in the line that is being written has waited for long. A lecture may go on
/// for many minutes without a new paragraph.
bool CTranThread::HasWaitedInLine(const CParagraph& written) {
  constexpr auto kLongest = std::chrono::seconds(10);
  const auto now = Clock::Get().Steady();
  const int id = document_.corrections().contains(written.GetId()) ? written.GetId() : 0;
  if (line_to_correct_.id != id) line_to_correct_ = {id, now};
  return id != 0 && now - line_to_correct_.since > kLongest;
}

/// Sends corrected paragraphs to the outputs, whoever has changed them. Unless `all` are wanted,
/// those that somebody is still working in wait, and so do the many of a global until a viewer's
/// line has time for them: live text comes first.
void CTranThread::SendCorrections(bool all) {
  constexpr std::size_t kInOnePass = 4;
  constexpr int kTextInOnePass = 500;  // in characters: half a second with 9600 baud
  if (!MaySendCorrections()) return;
  ForgetDeliveredCorrections(*host_.outputs(), document_);
  const CDocHandle* const cursor = document_.cursor();
  // What somebody types behind the last stroke goes out with the next one, if that comes soon.
  const CParagraph& last = document_.GetLastParagraph();
  const bool is_end_typed = stage_.GetUnsentStart() && !stage_.GetSentPosition();
  if (is_end_typed && IsAtRest() &&
      !(cursor && cursor->paragraph() == &last && IsBeingTyped(last))) {
    stage_.SetSendingOutput(true);
  }
  const CDocHandle* const sent = all ? nullptr : stage_.GetUnsentStart();
  const CParagraph* const written = all ? nullptr : (sent ? *sent : at_).paragraph();
  std::set<int>& urgent = document_.Get<UrgentCorrections>().paragraphs;
  const bool is_busy = !document_.corrections().empty() && IsViewerBusy(*host_.outputs());
  const bool has_waited = written && HasWaitedInLine(*written) && !is_busy;
  std::vector<CParagraph*> due;
  bool is_written_due = false;
  int text = 0;
  for (const int id : document_.corrections()) {
    CParagraph* const paragraph = document_.GetParagraphById(id);
    const bool is_urgent = urgent.contains(id);
    const bool is_edited =
        cursor && paragraph == cursor->paragraph() && !is_urgent && IsBeingTyped(*paragraph);
    if (paragraph == written)
      is_written_due = is_urgent || (!is_edited && (IsAtRest() || has_waited));
    const bool is_held_back = sent && sent->IsBefore({document_, *paragraph});
    const bool in_work =
        paragraph == at_.paragraph() || paragraph == written || is_edited || is_held_back;
    const bool has_time =
        (!is_busy || is_urgent) && due.size() < kInOnePass && text < kTextInOnePass;
    if (!all && (in_work || !has_time)) continue;
    due.push_back(paragraph);
    text += paragraph->GetTextLength();
  }
  // Viewers keep what somebody has deleted until they are told, which what comes next can't do.
  is_written_due |= !document_.corrections().empty() && IsAllGone(document_);
  if (!due.empty()) moved_lines_.OnCorrected();
  for (CParagraph* const paragraph : due) {
    NoteResent(quorvex::ResendParagraph(*host_.outputs(), {document_, *paragraph}, sent));
    urgent.erase(paragraph->GetId());
  }
  ResendWrittenLine(sent, is_written_due);
}

/// Sends the paragraph that is being written when it's due, or when somebody has split, joined or
/// moved it. That can't wait until the translator leaves it: what is sent meanwhile would stand at
/// the wrong place.
void CTranThread::ResendWrittenLine(const CDocHandle* sent, bool is_due) {
  const int split = stage_.GetSplitParagraph();
  if (split == 0 && !is_due) return;
  CDocHandle at(sent != nullptr ? *sent : at_);
  const CParagraph& written = at.GetParagraph();
  // What was written off the record since is no line of theirs.
  const auto skip_missed = [&at] {
    while (!at.GetParagraph().air().IsKnown() && at.StepParagraph(false)) {
    }
  };
  skip_missed();
  if (ResendLine(*host_.outputs(), at, sent).empty()) return;
  for (const CParagraph& corrected : {std::cref(at.GetParagraph()), std::cref(written)}) {
    document_.Get<UrgentCorrections>().paragraphs.erase(corrected.GetId());
    document_.ForgetCorrection(corrected);
  }
  // When nothing is left for them, the next text begins a line of its own.
  if (!at.GetParagraph().air().IsKnown()) return stage_.KeepUnsentText();
  while (split != 0 && at.GetParagraphId() != split && at.StepParagraph(false)) {
    skip_missed();
    ResendLine(*host_.outputs(), at, sent);
    if (document_.GetParagraphById(split) == nullptr) break;
  }
  stage_.OnLineResent();
}

/// Sends paragraphs whose lines have moved, once nobody is working in a corrected one: there they
/// may move again with every word. They go out one by one, so that live text never waits for more,
/// and at the end only as many as hold up nobody.
void CTranThread::SendMovedLines(bool all) {
  constexpr auto kPause = std::chrono::milliseconds(50);
  constexpr auto kRest = std::chrono::milliseconds(400);  // a search goes through the transcript
  constexpr int kAtEnd = 50;
  const auto now = Clock::Get().Steady();
  if (!MaySendCorrections()) return;
  const CDocHandle* const sent = all ? nullptr : stage_.GetUnsentStart();
  const CDocHandle written(sent ? *sent : at_);
  const auto moves_others = [&](int id) {
    const CParagraph* const corrected = document_.GetParagraphById(id);
    return corrected && corrected->IsBefore(written.GetParagraph());
  };
  if (!all &&
      (now < next_moved_lines_ || std::ranges::any_of(document_.corrections(), moves_others) ||
       IsViewerBusy(*host_.outputs()))) {
    return;
  }
  next_moved_lines_ = now + kPause;
  const CParagraph* const in_work = all || IsAtRest() ? nullptr : written.paragraph();
  for (int left = all ? kAtEnd : 1; left > 0; --left) {
    CParagraph* const moved = moved_lines_.FindNext(*host_.outputs(), document_, in_work);
    if (moved == nullptr) {
      next_moved_lines_ = now + kRest;
      return;
    }
    const CDocHandle at(document_, *moved);
    const ResentParagraphs resent = ResendLine(*host_.outputs(), at, sent);
    if (resent.empty()) continue;
    moved == written.paragraph() ? stage_.OnLineResent() : NoteResent(resent);
  }
}

}  // namespace quorvex
