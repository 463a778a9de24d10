#pragma once

#include <QTimer>
#include <filesystem>
#include <vector>

namespace quorvex {

class CMainFrame;
class KeyPlayback;
class UserMacros;

/// Runs a macro on one transcript after another. The next one is opened when the last has closed,
/// and such macros usually end by closing their transcript. The dialog of macros finds this object
/// as a service.
class MacroBatch {
 public:
  MacroBatch(CMainFrame& frame, KeyPlayback& playback, UserMacros& macros);

  /// Starts the batch. Once all dialogs are closed, it first closes the transcripts that are open.
  void Start(int macro_command, std::vector<std::filesystem::path> files);

 private:
  void Look();
  void CloseTranscripts();
  void RunMacroOnNextFile();
  /// Ends the batch and tells the user which files are left.
  void GiveUp();

  CMainFrame& frame_;
  KeyPlayback& playback_;
  UserMacros& macros_;
  int command_ = 0;
  std::vector<std::filesystem::path> files_;  ///< files that are left; the next one is at the end
  /// The transcript on which the macro is running; empty at first.
  std::filesystem::path current_;
  bool is_stopped_ = false;
  QTimer timer_;
};

}  // namespace quorvex
