#pragma once

#include <filesystem>

#include "editor/on_air/script_player.h"
#include "windows/kit/dialog_ext.h"

class QKeyEvent;

namespace quorvex {

class CMainFrame;

/// "Script list manager": shows the list of a ScriptPlayer beside the documents.
class CScriptDlg : public CDialogExt {
 public:
  CScriptDlg(CMainFrame& frame, ScriptPlayer& player, QWidget* parent);

  void ShowList();

  void accept() override;
  void reject() override;

 protected:
  void showEvent(QShowEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void OnTranscript(int id, void (ScriptPlayer::*action)(EditSession&));
  bool HandleListKey(const QKeyEvent& key);
  void Load();
  void Save();
  void Hide();

  CMainFrame& frame_;
  ScriptPlayer& player_;
  ScriptList& list_;
  std::filesystem::path file_;  ///< the file that was loaded last
};

}  // namespace quorvex
