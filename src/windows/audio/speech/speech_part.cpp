#include "windows/audio/speech/speech_part.h"

#include "audio/speech/sp_engine.h"
#include "audio/speech/writer_vr.h"
#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/job/edit_time.h"
#include "editor/listening/dictated_words.h"
#include "editor/listening/listening.h"
#include "editor/listening/typed_corrections.h"
#include "string_ids/audio.h"
#include "windows/audio/speech/corrections_dialog.h"
#include "windows/audio/speech/program_speech.h"
#include "windows/audio/speech/speech_options_dialog.h"
#include "windows/editor/editor_commands.h"
#include "windows/frame/services/multimedia.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/run_dialog.h"

namespace quorvex {
namespace {

QString WhyNoEngine() {
  return GetSpeechEngine() ? QString()
                           : QObject::tr("Choose Speech as your writer in the user settings.");
}

QString WhyNoVoice(CEngChildFrame& window) {
  return HasVoiceData(*window.transcript()) ? QString()
                                            : QObject::tr("This transcript was not dictated.");
}

QString WhyNoSpeechInput(CEngChildFrame& window) {
  if (!GetSpeechEngine() || window.transcript()->IsRealtimeAttached()) return WhyNoEngine();
  return QObject::tr("Start realtime first.");
}

void OnSpeechInput(ProgramSpeech& speech, CEngDoc& live) {
  if (speech.IsMicrophoneOn()) return speech.SwitchMicrophone(false);
  CMMThread* const audio = GetMultimediaThread();
  if (audio && audio->IsRecording() && audio->IsRecordingPaused()) {
    ToggleRecordingPause(*audio, &live);
  }
  speech.SwitchMicrophone(true);
}

void OnApplySpeechCorrections(CEngChildFrame& window) {
  CEngDoc& transcript = *window.transcript();
  const std::filesystem::path file = GetCorrectionsFile(transcript.GetPath());
  std::vector<SpeechCorrection> corrections;
  const Result read = PathExists(file) ? ReadSpeechCorrections(file, corrections) : Result::Ok();
  if (!read) {
    ShowAlert(str::kSpeechFailure, Buttons::kOk, read.reason());
  } else if (corrections.empty()) {
    ShowAlert(str::kNoCorrections);
  } else {
    RunDialog(CCorDlg(transcript, std::move(corrections), window.window()));
  }
}

void AddEditorCommands(CMainFrame& frame, ProgramSpeech& speech) {
  EditorCommands editor(frame);
  editor
      .On(cmd::kSpeechInput,
          [&speech](CEngChildFrame& window) { OnSpeechInput(speech, *window.transcript()); })
      .WhyNot(WhyNoSpeechInput)
      .CheckedIf([&speech](CEngChildFrame&) { return speech.IsMicrophoneOn(); });
  editor.OnEdit(cmd::kPlaySpeech, PlaySpeechInput).WhyNot([](CEngChildFrame& window) {
    return GetSpeechEngine() ? WhyNoVoice(window) : WhyNoEngine();
  });
  editor.On(cmd::kApplySpeech, OnApplySpeechCorrections).WhyNot(WhyNoVoice);
}

void AddEngineCommands(CommandTable& commands) {
  commands.On(cmd::kStopSpeech, [] { GetAnySpeechEngine().StopSpeechAudio(); }).WhyNot(WhyNoEngine);
  commands.On(cmd::kSpeechUtilities, [] { GetAnySpeechEngine().ShowEngineUtilities(); })
      .WhyNot(WhyNoEngine);
  for (const int command : {cmd::kSpeechSetup, cmd::kSpeechAudio, cmd::kSpeechDictionary,
                            cmd::kTrainWords, cmd::kTrainVoice}) {
    commands.On(command, [command] { GetAnySpeechEngine().ShowEngineDialog(command); })
        .WhyNot(WhyNoEngine);
  }
}

}  // namespace

void AddSpeechPart(CMainFrame& frame) {
  RegisterSpeechWriter();
  auto& speech = frame.services().Keep<ProgramSpeech>(frame);
  frame.services().Offer<SpeechInput>(speech);
  frame.services().Keep<TypedCorrections>();
  frame.services().Offer<Dictation>(speech);
  frame.AddStage({.name = "Connect speech",
                  .start = Doing([&speech] { speech.Open(); }),
                  .undo = Doing([&speech] { speech.Close(); }),
                  .undo_name = "release speech engine"});
  frame.AddTroubleReport([] { return NameToQt(GetAnySpeechEngine().DescribeTrouble()); });
  AddEditorCommands(frame, speech);
  AddEngineCommands(frame.commands());
  GetSettingsDialogs(frame.services()).speech_options = [](QWidget* parent) {
    RunDialog(CSpeechOptDlg(parent));
  };
}

}  // namespace quorvex
