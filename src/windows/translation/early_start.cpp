#include "windows/translation/early_start.h"

#include <utility>

#include "core/files/paths.h"
#include "document/eng_doc.h"
#include "settings/user_set.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/session/machine_bookmark.h"
#include "translation/session/session_start.h"
#include "writers/notes/waiting_strokes.h"
#include "writers/writer_questions.h"

namespace quorvex {

EarlyStart::EarlyStart(const TranslationChoice& choice, SessionHost& host)
    : choice_(choice), host_(host) {
  const auto transcript = IsNeeded() ? ReadJobQuietly(choice.text) : nullptr;
  if (!transcript) return;
  transcript->SetPath(choice.text);  // by which its notes are known
  writer_ = OpenWriterFor(*transcript, {.mode = choice.mode, .notes = choice.notes}, host);
}

EarlyStart::~EarlyStart() {
  if (recorder_) recorder_->StopRecording();
  DismissWriter(std::move(writer_), choice_.text);
}

void EarlyStart::Record() {
  const SessionRecorder* const recorder = host_.recorder();
  if (!IsNeeded() || !recorder || recorder->IsRecording()) return;
  recorder_ = RecordJob(choice_.text, host_);
}

void EarlyStart::LeaveInterrupted() {
  if (!writer_) return;
  const bool is_kept = writer_->next_stroke().has_value();
  // Nobody else has what other machines have sent since the command.
  if (!is_kept && writer_->HasStroke()) return;
  if (writer_->state() != CWriter::State::kReady || writer_->IsBehind()) {
    // The next writer finds out what the machine has kept.
    MachineBookmark::ForgetAwaited(GetUserSet(), writer_->options().name);
    return RetireWriter(std::move(writer_));
  }
  if (!writer_->IsNextReadIn()) return;
  // What she has written since the command is the new job's.
  WaitingStrokes waiting(choice_.notes);
  int count = 0;
  for (TimedStroke stroke; writer_->IsNextReadIn() && writer_->GetStroke(stroke); ++count) {
    stroke.stroke.flags = 0;
    waiting.Add(stroke);
  }
  waiting.Leave();
  TellOfReturnedStrokes(writer_->options().name, count, choice_.notes);
}

std::unique_ptr<CWriter> EarlyStart::HandOver() {
  recorder_ = nullptr;
  return std::move(writer_);
}

bool EarlyStart::IsNeeded() const {
  const bool is_asked = !choice_.one_button || choice_.is_interrupted;
  return choice_.mode == TranslationMode::kRealtime && is_asked && PathExists(choice_.text);
}

}  // namespace quorvex
