#pragma once

#include <QObject>
#include <filesystem>

#include "translation/session/session_host.h"
#include "windows/frame/notices.h"
#include "windows/frame/services/dictation.h"

namespace quorvex {

class CMainFrame;

/// Joins the speech engine to the program: to the translation, the documents and the dialogs that
/// define entries. It does nothing unless speech is the user's writer.
class ProgramSpeech final : public QObject, public SpeechInput, public Dictation {
 public:
  explicit ProgramSpeech(CMainFrame& frame);

  void Open();
  void Close();

  // From SpeechInput:
  void BeginSession(const std::filesystem::path& speech_file, CEngDoc* transcript) override;
  void EndSession() override;
  bool FinishPhrase() override;
  void FixZeroTimecodes(const CDocHandle& at) override;

  // From Dictation:
  bool IsInUse() const override;
  bool HasSpeechOf(const CEngDoc& transcript) const override;
  bool IsMicrophoneOn() const override;
  void SwitchMicrophone(bool on) override;
  void PlayDictation(const CDocHandle& start, const CDocHandle& end) override;
  std::vector<std::string> GetChoices(const CDocHandle& start, const CDocHandle& end) override;
  void TrainMissingWords(const DixEntry& entry) override;

 private:
  void ShowAlerts();

  CMainFrame& frame_;
  Notices notices_;
  std::filesystem::path lesson_file_;  ///< the speech file of a lesson, which has no transcript
  bool shows_alert_ = false;
};

}  // namespace quorvex
