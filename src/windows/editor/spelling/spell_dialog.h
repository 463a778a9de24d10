#pragma once

#include <QTimer>

#include "windows/editor/spelling/checking_dialog.h"

namespace quorvex {

class SpellingCheck;

/// Runs the check of a view, one step in each round of the event loop, and lets the user stop it,
/// pause it and set the speed of reading along.
class CSpellDlg : public CheckingDialog {
  Q_OBJECT

 public:
  explicit CSpellDlg(CEngChildFrame& window);

  void Start();
  void TogglePause();
  void reject() override;

 private:
  SpellingCheck& check() const;
  void OnRunCheck();
  void DealWith(const Fault& fault);
  void UncoverCaret();
  void OnPause();
  void ReturnKeyboard();

  QTimer next_step_;
};

}  // namespace quorvex
