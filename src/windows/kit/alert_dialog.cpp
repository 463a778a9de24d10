#include "windows/kit/alert_dialog.h"

#include <QPushButton>

#include "dialog_ids/kit.h"
#include "settings/user_set.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

using namespace dlg::alert;

constexpr int kButtons[] = {kFirstButton, kSecondButton, kThirdButton, kFourthButton};

}  // namespace

CAlertDlg::CAlertDlg(int id, const AlertText& alert, Buttons buttons, QWidget* parent)
    : CDialogExt(dlg::kAlert, parent), id_(id), buttons_(AlertButtons(alert, buttons)) {
  SetText(kText, alert.text);
  ShowControl(kSilence, alert.can_silence && id != 0);
  ShowControl(kHelp, alert.has_help && id != 0);
  for (std::size_t i = 0; i < buttons_.size(); ++i) {
    auto& button = Control<QPushButton>(kButtons[i]);
    button.setText(ToQt(buttons_[i].label));
    button.show();
    OnClick(kButtons[i], [this, i] { Press(i); });
  }
  auto& chosen = Control<QPushButton>(kButtons[DefaultButton(buttons, buttons_.size())]);
  MakeDefault(chosen);
  chosen.setFocus();
}

void CAlertDlg::Press(std::size_t button) {
  answer = buttons_[button].answer;
  // A message that is silenced answers with its first button from then on. So it is silenced only
  // if that button was pressed: "No" with "don't show this again" must not turn into Yes.
  if (IsChecked(kSilence) && button == 0) GetUserSet().SuppressAlert(id_);
  accept();
}

}  // namespace quorvex
