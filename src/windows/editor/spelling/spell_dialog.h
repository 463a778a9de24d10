#pragma once

#include <QTimer>

#include "windows/editor/spelling/checking_dialog.h"

namespace quorvex {

class SpellingCheck;

/// Checks the text of a view, one step in each round of the event loop. The user can stop and pause
/// it, and set the speed at which the cursor reads along.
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
