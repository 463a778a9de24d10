#pragma once

#include <QObject>
#include <chrono>

#include "realtime/outputs.h"
#include "translation/session/session_host.h"

namespace quorvex {

/// What the program offers to translations. It passes their wishes on to the services (see
/// Services); a wish for which no service is offered is ignored.
class ProgramHost final : public QObject, public SessionHost {
  Q_OBJECT

 public:
  explicit ProgramHost(const CUserSet& user);
  ~ProgramHost() override;

  RealtimeOutputs* outputs() override { return &outputs_; }
  CDixDoc* main_dictionary() override;
  SessionRecorder* recorder() override;
  ReplayControl* replay() override;
  SpeechInput* speech() override;
  std::int32_t GetAudioTime() override;
  void OnCharacterWritten(char character, int following) override;
  void RunCommand(int command) override;
  void RunMacro(std::string_view name) override;
  void TypeKeys(std::string_view keys) override;
  void PlaySoundFile(const std::filesystem::path& file) override;
  void SendScriptItem(const CDocHandle* at) override;
  std::optional<StenoOutline> AskForStrokes(StrokesWanted wanted) override;
  void ShowAutoBlocks(std::string_view lines) override;
  bool TypesIntoTranscript() const override;
  bool IsPlayingKeys() const override;
  void KeepAwake() override;
  void EditSpeakers(CEngDoc& document) override;
  void OnSessionStarted(CTranThread& session) override { emit SessionStarted(session); }
  void OnSessionEnded(CTranThread& session) override { emit SessionEnded(session); }

 signals:
  void SessionStarted(CTranThread& session);
  void SessionEnded(CTranThread& session);
  /// A stroke is about to press keys, directly or through a macro.
  void StrokePressesKeys();
  /// A stroke is about to run another command.
  void StrokeRunsCommand();

 private:
  RealtimeOutputs outputs_;
  std::chrono::steady_clock::time_point awake_until_;
};

}  // namespace quorvex
