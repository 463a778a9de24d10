#pragma once

#include <QObject>
#include <chrono>
#include <functional>
#include <vector>

#include "document/model/transcript_header.h"
#include "realtime/outputs.h"
#include "translation/session/session_host.h"

namespace quorvex {

class CommandRouter;

/// What the program offers to translations. Commands and windows come from the main window; the
/// folders that record, replay, listen and play macros put their services in, and what is missing
/// is simply not there.
class ProgramHost final : public QObject, public SessionHost {
  Q_OBJECT

 public:
  explicit ProgramHost(const CUserSet& user);
  ~ProgramHost() override;

  struct Services {
    SessionRecorder* recorder = nullptr;
    ReplayControl* replay = nullptr;
    SpeechInput* speech = nullptr;
    CommandRouter* commands = nullptr;
    std::function<CDixDoc*()> main_dictionary;
    std::function<std::int32_t()> audio_time;
    std::function<void(char character, int following)> character_written;
    std::function<void(std::string_view name)> run_macro;
    std::function<void(std::string_view keys)> type_keys;
    std::function<void(const std::filesystem::path& file)> play_sound_file;
    std::function<void(const CDocHandle* at)> send_script_item;
    std::function<std::optional<std::string>()> ask_for_strokes;
    std::function<void(std::string_view lines)> show_auto_blocks;
    std::function<void(CEngDoc& document)> edit_speakers;
    /// The dictionaries of a job; false when the user gave up.
    std::function<bool(std::vector<JobDictionaryRef>& dictionaries)> edit_job_dictionaries;
    /// The user settings, opened at a page.
    std::function<void(int page)> edit_user_settings;
  };
  Services services;

  RealtimeOutputs* outputs() override { return &outputs_; }
  CDixDoc* main_dictionary() override;
  SessionRecorder* recorder() override { return services.recorder; }
  ReplayControl* replay() override { return services.replay; }
  SpeechInput* speech() override { return services.speech; }
  std::int32_t GetAudioTime() override;
  void OnCharacterWritten(char character, int following) override;
  void RunCommand(int command) override;
  void RunMacro(std::string_view name) override;
  void TypeKeys(std::string_view keys) override;
  void PlaySoundFile(const std::filesystem::path& file) override;
  void SendScriptItem(const CDocHandle* at) override;
  std::optional<std::string> AskForStrokes() override;
  void ShowAutoBlocks(std::string_view lines) override;
  void KeepAwake() override;
  void EditSpeakers(CEngDoc& document) override;
  void OnSessionStarted(CTranThread& session) override { emit SessionStarted(session); }
  void OnSessionEnded(CTranThread& session) override { emit SessionEnded(session); }

 signals:
  void SessionStarted(CTranThread& session);
  void SessionEnded(CTranThread& session);

 private:
  RealtimeOutputs outputs_;
  std::chrono::steady_clock::time_point awake_until_;
};

}  // namespace quorvex
