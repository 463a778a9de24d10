#pragma once

#include <QObject>
#include <filesystem>
#include <memory>
#include <optional>
#include <vector>

#include "app/running_copy.h"
#include "settings/user_set.h"
#include "windows/frame/program_host.h"
#include "windows/frame/stages.h"
#include "windows/kit/window_prompts.h"

namespace quorvex {

class CMainFrame;

/// The program: connects the engine's hooks, and starts and ends everything in order.
class CQvxApp : public QObject {
  Q_OBJECT

 public:
  /// `command` is carried out once the program has started.
  explicit CQvxApp(SystemPlaces places, ShellCommand command = {});
  ~CQvxApp() override;

  /// Runs until the user leaves and returns the program's exit code.
  int Run();

  /// The steps of the start, in order. They are undone in reverse order at the end.
  std::vector<Stage> GetStages();
  /// Closes all documents. If the user keeps one open, it returns false and the program goes on.
  bool PrepareToEnd();

  CMainFrame* frame() { return frame_.get(); }
  ProgramHost& host() { return *host_; }

 private:
  /// Hands the command over to a copy of the program that is running already. True when that copy
  /// takes care of it, so that this one needn't start.
  bool IsLeftToOtherCopy();
  void Leave();
  void OpenFiles();
  void CloseDocuments();
  void Receive(const ShellCommand& command);
  void ComeBack(const ShellCommand& command);
  void ComeBackSoon(const ShellCommand& command);

  Result StartLog();
  Result ConnectEngine();
  Result DisconnectEngine();
  Result MakeWindow();
  Result CloseWindow();
  Result LoadUser();
  Result SaveUser();
  void OnUserLoaded();
  void RememberLogFolder();
  void ConnectPrompts();

  ShellCommand command_;
  bool is_leaving_ = false;        ///< and nobody has wanted the program since
  std::filesystem::path program_;  ///< the folder that the program's file is in
  CUserSet user_;
  UserSetReplacement use_user_;
  Prompts& logged_prompts_ = Prompts::Get();  ///< for before windows exist: they only log
  WindowPrompts prompts_;
  Prompts::Replacement use_prompts_;
  std::unique_ptr<ProgramHost> host_;
  std::unique_ptr<CMainFrame> frame_;
  std::filesystem::path socket_;
  std::filesystem::path held_words_;       ///< what outputs hold; it goes with the log-out
  std::filesystem::path left_held_words_;  ///< the same from an orderly end to the next start
  CopyListener listener_;
};

}  // namespace quorvex
