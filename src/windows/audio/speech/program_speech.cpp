#include "windows/audio/speech/program_speech.h"

#include "audio/mm_thread.h"
#include "audio/speech/sp_engine.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "document/document_registry.h"
#include "document/eng_doc.h"
#include "document/job/edit_time.h"
#include "editor/listening/dictated_words.h"
#include "settings/user_set.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/pump.h"
#include "windows/frame/services/multimedia.h"
#include "windows/kit/alert_text.h"

namespace quorvex {

namespace fs = std::filesystem;

ProgramSpeech::ProgramSpeech(CMainFrame& frame) : frame_(frame), notices_(frame) {
  connect(&frame, &CMainFrame::SettingsChanged, this, [] { GetAnySpeechEngine().FollowUser(); });
  frame.pump().AddStep("Speech", [this] { ShowAlerts(); });
}

void ProgramSpeech::Open() {
  DocumentHooks& hooks = DocumentRegistry::Get().hooks;
  GetAnySpeechEngine().FollowOutputs(
      [&host = frame_.host()] { return host.outputs()->HaveCaptions(); });
  hooks.save_speech = [](const fs::path& file) {
    GetAnySpeechEngine().StopSpeechAudio();
    GetAnySpeechEngine().SaveSpeechFiles(file);
  };
  hooks.speech_file_renamed = [](const fs::path& from, const fs::path& to) {
    GetAnySpeechEngine().OnSpeechFileRenamed(from, to);
  };
}

void ProgramSpeech::Close() {
  DocumentHooks& hooks = DocumentRegistry::Get().hooks;
  hooks.save_speech = nullptr;
  hooks.speech_file_renamed = nullptr;
  GetAnySpeechEngine().Release();
  GetAnySpeechEngine().FollowOutputs([] { return false; });
}

void ProgramSpeech::ShowAlerts() {
  const auto alert = shows_alert_ ? std::nullopt : GetAnySpeechEngine().TakeAlert();
  if (!alert) return;
  if (alert->IsUnasked()) {
    return notices_.Show(alert->id, ReadAlert(LoadResString(alert->id), alert->extra));
  }
  shows_alert_ = true;
  // Shown outside the pump's turn, since no document can close during one.
  QMetaObject::invokeMethod(
      this,
      [this, alert] {
        ShowAlert(alert->id, Buttons::kOk, alert->extra);
        shows_alert_ = false;
      },
      Qt::QueuedConnection);
}

void ProgramSpeech::BeginSession(const fs::path& speech_file, CEngDoc* transcript) {
  CSpEngine* const engine = GetSpeechEngine();
  if (!engine) return;
  lesson_file_ = transcript ? fs::path() : speech_file;
  // When the writer is opened anew in the midst of a job, the sound recorded so far must stay.
  // Times in the transcript tell that the job has begun.
  const bool is_new = !transcript || transcript->header().time_positions.empty();
  if (is_new) engine->ChangeSpeechFile(speech_file, transcript);
  if (!transcript || GetUserSet().settings.translation.speech_mic_on) {
    engine->ResumeDictation(speech_file, transcript);
  } else {
    engine->MicrophoneOff();
  }
  // This takes time, so it comes after the microphone is on: the user is speaking already.
  if (is_new) engine->CheckAndSaveSpeechFiles();
}

void ProgramSpeech::EndSession() {
  lesson_file_.clear();
  GetAnySpeechEngine().MicrophoneOff();
}

bool ProgramSpeech::FinishPhrase() {
  CSpEngine* const engine = GetSpeechEngine();
  return engine && engine->FinishPhrase();
}

void ProgramSpeech::FixZeroTimecodes(const CDocHandle& at) {
  CSpEngine* const engine = GetSpeechEngine();
  const CMMThread* const audio = GetMultimediaThread();
  if (engine) engine->FixZeroTimecodes(at, audio ? audio->GetRecordedMilliseconds() : 0);
}

bool ProgramSpeech::IsInUse() const {
  return GetSpeechEngine() && GetSpeechEngine()->IsEngineReady();
}

bool ProgramSpeech::HasSpeechOf(const CEngDoc& transcript) const {
  return GetSpeechEngine() && HasVoiceData(transcript);
}

bool ProgramSpeech::IsMicrophoneOn() const {
  return GetSpeechEngine() && GetSpeechEngine()->IsMicrophoneOn();
}

void ProgramSpeech::SwitchMicrophone(bool on) {
  CSpEngine* const engine = GetSpeechEngine();
  if (!engine) return;
  if (!on) return engine->MicrophoneOff();
  if (CEngDoc* const live = frame_.FindTranslatingDocument()) {
    engine->ResumeDictation(GetSpeechFile(*live), live);
  } else if (!lesson_file_.empty()) {
    engine->ResumeDictation(lesson_file_);
  }
}

void ProgramSpeech::PlayDictation(const CDocHandle& start, const CDocHandle& end) {
  PlayDictatedWords({start, end});
}

std::vector<std::string> ProgramSpeech::GetChoices(const CDocHandle& start, const CDocHandle& end) {
  return RequestSpeechChoices({start, end});
}

void ProgramSpeech::TrainMissingWords(const DixEntry& entry) {
  if (CSpEngine* const engine = GetSpeechEngine()) {
    engine->TrainMissingWords(KeysToStenoText(kTextLayout, entry.key, ' '));
  }
}

}  // namespace quorvex
