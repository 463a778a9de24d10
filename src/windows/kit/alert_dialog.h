#pragma once

#include <functional>
#include <vector>

#include "dialog_ids/kit.h"
#include "windows/kit/alert_text.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The box in which a message is shown.
class CAlertDlg : public CDialogExt {
 public:
  /// `id` is the message's string id, or 0 if it has none.
  CAlertDlg(int id, const AlertText& alert, Buttons buttons, QWidget* parent = nullptr);

  int answer = Answer::kClosed;

 private:
  void Press(std::size_t button);

  int id_;
  std::vector<AlertButton> buttons_;
};

/// The button that gives help about the message.
inline constexpr int kAlertHelp = dlg::alert::kHelp;

}  // namespace quorvex
