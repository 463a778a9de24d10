#include "windows/translation/early_start.h"

#include <utility>

#include "audio/transcript/timecodes.h"
#include "core/files/paths.h"
#include "document/eng_doc.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/session/session_start.h"

namespace quorvex {

EarlyStart::EarlyStart(const TranslationChoice& choice, SessionHost& host)
    : choice_(choice), host_(host) {
  const auto transcript = IsNeeded() ? ReadJobQuietly(choice.text) : nullptr;
  if (!transcript) return;
  transcript->SetPath(choice.text);  // by which its notes are known
  recorded_ms_ = CountRecordedMs(*transcript);
  writer_ = OpenWriterFor(*transcript, {.mode = choice.mode, .notes = choice.notes}, host);
}

EarlyStart::~EarlyStart() {
  if (recorder_) recorder_->StopRecording();
  DismissWriter(std::move(writer_), choice_.text);
}

void EarlyStart::Record() {
  const SessionRecorder* const recorder = host_.recorder();
  if (!IsNeeded() || !recorder || recorder->IsRecording()) return;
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

bool EarlyStart::IsNeeded() const {
  const bool is_asked = !choice_.one_button || choice_.is_interrupted;
  return choice_.mode == TranslationMode::kRealtime && is_asked && PathExists(choice_.text);
}

}  // namespace quorvex
