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

/// The program: what stands behind the engine's hooks, and the order in which everything starts and
/// ends.
class CQvxApp : public QObject {
  Q_OBJECT

 public:
  /// `command` is carried out at the start.
  explicit CQvxApp(SystemPlaces places, ShellCommand command = {});
  ~CQvxApp() override;

  /// Until the user leaves. The program's exit code.
  int Run();

  /// What Run does one after the other.
  std::vector<Stage> GetStages();
  /// Closes the documents. False when one of them stays: everything goes on then.
  bool PrepareToEnd();

  CMainFrame* frame() { return frame_.get(); }
  ProgramHost& host() { return *host_; }

 private:
  /// Whether another copy of the program does what is wanted, so that this one needn't start.
  bool IsLeftToOtherCopy();
  void Leave();
  void OpenFiles();
  void CloseDocuments();
  void Receive(const ShellCommand& command);

  Result StartLog();
  Result ConnectEngine();
  Result DisconnectEngine();
  Result MakeWindow();
  Result CloseWindow();
  Result LoadUser();
  Result SaveUser();
  void OnUserLoaded();
  void ConnectPrompts();

  ShellCommand command_;
  std::filesystem::path program_;  ///< where it lies
  CUserSet user_;
  UserSetReplacement use_user_;
  Prompts& logged_prompts_ = Prompts::Get();  ///< those of a program without windows
  WindowPrompts prompts_;
  Prompts::Replacement use_prompts_;
  std::unique_ptr<ProgramHost> host_;
  std::unique_ptr<CMainFrame> frame_;
  std::filesystem::path socket_;
  CopyListener listener_;
};

}  // namespace quorvex
