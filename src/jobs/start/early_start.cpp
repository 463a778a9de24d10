#include "jobs/start/early_start.h"

#include <utility>

#include "audio/transcript/timecodes.h"
#include "document/eng_doc.h"
#include "document/job/edit_time.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/session/session_start.h"

namespace quorvex {

EarlyStart::EarlyStart(const TranslationChoice& choice, SessionHost& host)
    : choice_(choice), host_(host) {
  if (choice.mode != TranslationMode::kRealtime) return;
  auto transcript = ReadJobQuietly(choice.text);
  if (!transcript) transcript = ReadFromLog(choice.text);
  if (HasVoiceData(*transcript)) return;  // that takes no strokes
  is_needed_ = true;
  transcript->SetPath(choice.text);  // by which its notes are known
  recorded_ms_ = CountRecordedMs(*transcript);
  writer_ = OpenWriterFor(*transcript,
                          {.mode = choice.mode,
                           .notes = choice.notes,
                           .one_button = choice.one_button && !choice.is_interrupted},
                          host);
}

EarlyStart::~EarlyStart() {
  if (recorder_) recorder_->StopRecording();
  DismissWriter(std::move(writer_), choice_.text);
}

void EarlyStart::Record() {
  const SessionRecorder* const recorder = host_.recorder();
  if (!is_needed_ || !recorder || recorder->IsRecording()) return;
  recorder_ = RecordJob(choice_.text, recorded_ms_, host_);
}

void EarlyStart::LeaveInterrupted(const std::filesystem::path& notes) {
  if (!writer_) return;
  writer_->ReturnKept(notes);
  writer_->KeepFor(choice_.notes);
}

std::unique_ptr<CWriter> EarlyStart::HandOver() {
  recorder_ = nullptr;
  return std::move(writer_);
}

}  // namespace quorvex
