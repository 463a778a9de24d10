#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <thread>
#include <utility>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/paths.h"
#include "core/post.h"
#include "core/text/strings.h"
#include "dictionary/dix_copying.h"
#include "document/editing/text_edit.h"
#include "document/files/saving.h"
#include "document/job/day_on_air.h"
#include "document/job/job_dictionaries.h"
#include "document/notes/begun_paragraphs.h"
#include "document/sharing/switched_output.h"
#include "realtime/outputs.h"
#include "realtime/unsent_text.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "translation/entries/entry_command.h"
#include "translation/session/closing_block.h"
#include "translation/session/later_names.h"
#include "translation/session/live_mark.h"
#include "translation/session/session_aids.h"
#include "translation/session/stroke_trouble.h"
#include "translation/session/text_on_air.h"
#include "translation/tran_thread.h"

namespace quorvex {

void CTranThread::Finish() {
  const auto self = shared_from_this();
  if (!IsBusy() && !awaits_return_) AwaitKeptStrokes();
  TranslateNotes();
}

/// The last words may still be on their way, and over a slow line all of them. The session goes on
/// until the machine has said that there were no others, unless the user cancels that or the
/// machine says nothing for some seconds.
void CTranThread::AwaitKeptStrokes() {
  constexpr std::chrono::milliseconds kRest{10};
  constexpr std::chrono::seconds kPatience{3};
  constexpr std::chrono::milliseconds kUnseen{700};
  if (writer() != nullptr) writer()->AwaitLast();
  const auto begin = std::chrono::steady_clock::now();
  std::unique_ptr<Progress> progress;
  std::int64_t before = 0;
  for (auto now = begin, heard = begin; now - heard < kPatience;
       now = std::chrono::steady_clock::now()) {
    // One that was exchanged brings them by post.
    if (source_.IsWriterLeaving()) Post::Get().Run();
    const CWriter* const machine = writer();
    const bool is_behind = machine != nullptr && machine->IsBehind();
    if (!IsRunning() || !(is_behind || source_.IsWriterLeaving())) return;
    const std::int64_t answers = machine != nullptr ? machine->answers() : 0;
    if (std::exchange(before, answers) != answers) heard = now;
    if (!progress && now - begin > kUnseen) {
      progress = StartProgress(cmd::kReadNotes, str::kReading);
    }
    if (progress && !progress->Advance(notes()->GetStrokeCount())) return;
    PumpTranslation(document_, false);
    std::this_thread::sleep_for(kRest);
  }
}

void CTranThread::TranslateNotes() {
  // Whoever ends the session from within a pass has to wait for the pass.
  const auto self = shared_from_this();
  if (in_pass_) {
    stage_.after_pass().Add([weak = weak_from_this()] {
      if (const auto session = weak.lock()) session->TranslateNotes();
    });
    return;
  }
  if (phase_ >= Phase::kFinishing) return;
  const bool has_run = IsRunning();
  phase_ = has_run ? Phase::kFinishing : Phase::kEnded;

  // Dictation may still be recognising the last words.
  if (SpeechInput* const speech = host_.speech()) speech->EndSession();
  const std::string warning = WarnOfMissingStrokes(*this);
  if (has_run) {
    TakeLastStrokes();
    if (user_.settings.translation.share_dictionaries) ProtectDictionaries();
    if (!awaits_return_) FinishText();
  }
  phase_ = Phase::kEnded;
  const std::string missing = EndAids(*this);
  progress_ = nullptr;
  CloseDevices();
  if (has_run && user_.settings.translation.keep_briefs) KeepBriefs();
  // Counting how often entries are used has changed the dictionary. Saved now, it doesn't hold up
  // the end of the program.
  if (has_run && search_.main() != nullptr) search_.main()->SaveInBackground();
  const std::string place_of_notes = has_run && !awaits_return_ && !LeavesEarlierText()
                                         ? source_.BringNotesHome() + source_.AddToNotesOfJob()
                                         : std::string();
  CloseFiles();
  ForgetTranslationSession(document_);
  host_.OnSessionEnded(*this);
  if (awaits_return_) TranslateInterrupted(document_, request_.notes, host_);
  // A session that did not start has told the user why.
  if ((has_run || end_of_input_) && !request_.is_unasked) {
    if (!LeavesEarlierText()) document_.Get<Saving>().TakePlace();
    Prompts::Get().ShowText(warning + BuildReport() + missing + place_of_notes, Buttons::kOk);
  }
}

/// Writes all that waits, and what stands behind the testimony.
void CTranThread::FinishText() {
  LeaveState();
  // In realtime this has come with the notes, before it went on.
  if (request_.earlier_paragraphs && mode() != TranslationMode::kRealtime) {
    const PassGuard pass(*this);
    stage_.RepeatMoves();
    request_.earlier_paragraphs->commands().PutInto(document_);
  }
  if (source_.CountUnread() == 0) document_.Get<LaterNames>().PassAll();
  // What follows now is taken out before somebody goes on.
  const std::u16string state = document_.GetInfoString(DocInfoKey::kLiveState);
  WriteClosingEntries();
  // Not before realtime goes on: the block is taken out then, unless somebody has changed it.
  const bool goes_on = request_.is_unasked || mode() == TranslationMode::kRealtime;
  if (request_.earlier_paragraphs && !goes_on) {
    const PassGuard pass(*this);
    request_.earlier_paragraphs->commands().PutAtEnd(document_);
  }
  CountRestOfStrokes();
  document_.SetInfoString(DocInfoKey::kLiveState, state);
  if (source_.AreInterrupted()) return source_.AwaitReturn();
  source_.KeepTranslated();  // or after a crash the notes would seem to have grown since
  ForgetLiveMark(document_);
  source_.EndBookmark();
}

/// Strokes are taken one by one, since each may change what the next one means. More may arrive
/// meanwhile.
void CTranThread::TakeArrivedStrokes(bool is_last) {
  for (;;) {
    const int recorded = pending_.recorded();
    const bool takes_stroke = pending_.empty() || (idle_ && !flush_due_);
    TranslateStroke();
    if (!takes_stroke || pending_.recorded() != recorded || source_.HasEarlyStroke()) continue;
    if (!is_last || pending_.empty() || awaits_return_) break;
    FlushPending();
  }
}

void CTranThread::TakeInSpokenWords() {
  SpeechInput* const speech = host_.speech();
  // What was said behind a spoken command is not to come before it.
  if (!speech || runs_spoken_command_ || in_pass_ || !IsRunning() || !IsWrittenNow()) return;
  const auto self = shared_from_this();
  // What a hand has written behind the stroke for a command comes behind that.
  if (speech->FinishPhrase() && IsRunning()) TakeArrivedStrokes(false);
}

/// Nothing that was written is lost: the writer's queue goes into the notes first. A notes file
/// that was stopped on the way stays as far translated as it is. An outline that may go on when the
/// reporter is back stays open.
void CTranThread::TakeLastStrokes() {
  if (mode() == TranslationMode::kRealtime) {
    TakeArrivedStrokes(true);
    if (writer() != nullptr) WriteExternalText();
    source_.RetireWriter();
  } else {
    FlushPending();
  }
}

/// Keeps shared dictionaries from being saved, since colleagues have them open, too.
void CTranThread::ProtectDictionaries() {
  if (search_.main() != nullptr) search_.main()->SetNoWrite(true);
  for (int i = 0; i < static_cast<int>(document_.header().dictionaries.size()); ++i) {
    if (CDixDoc* const dictionary = OpenJobDictionary(document_, i, kOnlyInUse)) {
      dictionary->SetNoWrite(true);
    }
  }
}

void CTranThread::WriteClosingEntries() {
  const std::string& block = user_.settings.translation.final_block;
  if (user_.session.final_block && !block.empty()) {
    if (HappensNow()) GiveTimeToEnd();  // nobody may have said a word
    const EndOfTestimony end = FindEndOfTestimony(document_);
    WriteText("{/\"" + NameInCommand(block) + "/?INC}");
    RememberClosingBlock(document_, end);
  }
  if (division_.IsOn()) {
    WriteText("{^}");
    division_.Finish(at_);
  }
  stage_.ReleaseAllText();
}

/// Strokes that gave no text still belong to the transcript: counts them at its end.
void CTranThread::CountRestOfStrokes() {
  const PassGuard pass(*this);
  CDocHandle end(document_);
  end.MoveToDocumentEnd();
  InsertStrokeCountCode(end, end.GetStrokeCount() - end.GetStrokeRange().end());
}

/// Whoever has switched output off may have left the encoder to a colleague.
void CTranThread::EndBroadcast(bool clears) {
  if (!stage_.HasOutputs()) return;
  if (clears) stage_.TakeUpCaptions();
  host_.outputs()->BroadcastToOutputs(clears ? EventText() : EventText(kWithoutClearing),
                                      OutputEvent::kAwaitReaders, &at_);
}

/// What was written for receivers still reaches them, though output may be off by now. That gives
/// nobody a screen back which a colleague may have.
void CTranThread::SendRest() {
  auto& off_since = document_.Get<SwitchedOutput>().off_since;
  const auto rests_since = off_since;
  stage_.SetSendingOutput(true);
  stage_.ReleaseAllText();
  SendCorrections(true);
  SendMovedLines(true);
  off_since = rests_since;
}

void CTranThread::CloseDevices() {
  source_.RetireWriter();
  const AirMark mark = document_.GetAirMark();
  if (stage_.HasOutputs()) {
    const bool ends_now = stage_.IsSendingOutput() || HoldsWords(stage_.GetUnsentText());
    SendRest();
    if (awaits_return_) {  // what has gone out now isn't to go out once more
      kept_revision_ = 0;
      KeepState();
    } else {
      EndBroadcast(ends_now);
      // Nobody speaks on in a paragraph behind it: the next sitting goes on with this one. While
      // output is off, a colleague may.
      if (ends_now) stage_.SendToOutputs(OutputEvent::kClearScreen);
    }
    KeepMissedText(document_, *host_.outputs());
  }
  if (IsLive() && WasOnAirToday(document_)) {
    KeepLastAirMark(document_, mark);
    document_.EditHeaderKeepingLayout();  // the change log takes it with the header
  }
  const auto& earlier = request_.earlier_text_on_air;
  if (earlier && !IsLive()) earlier->PassOnText(document_);
  RecallAirMark(document_);
  // The outputs may still be open though the user has switched them off meanwhile.
  if (IsLive() && uses_outputs_ && host_.outputs()) {
    host_.outputs()->CloseUntilReturn(awaits_return_);
  }
  if (SessionRecorder* const recorder = host_.recorder()) recorder->StopRecording();
}

/// Copies the dictionary with the briefs of this job to a file that is named after the job.
void CTranThread::KeepBriefs() {
  CDixDoc* const briefs = FindJobDictionary(document_, u"AutoBrief", 0);
  if (briefs == nullptr || !SaveForCopy(*briefs)) return;
  const std::string name = PathText(document_.GetPath().stem()) + "_AB.dix";
  CopyFileWithRetry(briefs->GetPathName(), GetUserSet().ResolveFolder("JOB", name));
}

void CTranThread::CloseFiles() {
  dictionaries_.Close();
  source_.CloseNotes();
}

/// Whether the user has cancelled what was to take the place of an earlier transcript. That stays.
bool CTranThread::LeavesEarlierText() const {
  return failed_ && document_.Get<Saving>().AwaitsPlace();
}

std::string CTranThread::BuildReport() const {
  if (LeavesEarlierText()) return "Translation stopped. The transcript stays as it was.";
  const int entries = document_.GetInfoInt(DocInfoKey::kEntries);
  const int untranslated = document_.GetInfoInt(DocInfoKey::kUntranslated);
  const int selected = document_.GetInfoInt(DocInfoKey::kConflictsSelected);
  const int conflicts = document_.GetInfoInt(DocInfoKey::kConflicts);
  const int open = conflicts - selected;
  const std::string outcome = IsLive() || end_of_input_
                                  ? "Translation complete."
                                  : "Translation stopped. The rest of the notes is not translated.";
  return outcome + "\n\nTotal entries translated: " + IntToString(entries) +
         "\nUntranslates: " + IntToString(untranslated) + " (" +
         FormatPercent(untranslated, entries) + ")\nConflicts: " + IntToString(conflicts) +
         " - Selected: " + IntToString(selected) + " = Total: " + IntToString(open) + " (" +
         FormatPercent(open, entries) + ")\nApproximate pages: " + IntToString(at_.GetAbsPage());
}

}  // namespace quorvex
