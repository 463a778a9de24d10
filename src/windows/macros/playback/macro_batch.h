#pragma once

#include <QTimer>
#include <filesystem>
#include <vector>

namespace quorvex {

class CMainFrame;
class KeyPlayback;
class UserMacros;

/// Plays a macro in one transcript after the other. The next one opens when the last has closed,
/// which such a macro usually does at its end. The dialog of macros finds it as a service.
class MacroBatch {
 public:
  MacroBatch(CMainFrame& frame, KeyPlayback& playback, UserMacros& macros);

  /// Begins when all dialogs have ended, by closing the transcripts that are open.
  void Start(int macro_command, std::vector<std::filesystem::path> files);

 private:
  void Look();
  void CloseTranscripts();
  void RunMacroOnNextFile();
  /// Tells the user which files are left.
  void GiveUp();

  CMainFrame& frame_;
  KeyPlayback& playback_;
  UserMacros& macros_;
  int command_ = 0;
  std::vector<std::filesystem::path> files_;  ///< the next one last
  std::filesystem::path current_;             ///< empty before the first
  bool is_stopped_ = false;
  QTimer timer_;
};

}  // namespace quorvex
