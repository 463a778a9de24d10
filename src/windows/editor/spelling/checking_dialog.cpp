#include "windows/editor/spelling/checking_dialog.h"

#include "core/prompts.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/spelling/spell_error_dialog.h"

namespace quorvex {

CheckingDialog::CheckingDialog(int template_id, CEngChildFrame& window)
    : CDialogExt(template_id, &window.active_view()),
      window_(window),
      view_(&window.active_view()),
      watch_(*this, &view_->edit()) {}

EditSession& CheckingDialog::edit() const { return view_->edit(); }

void CheckingDialog::ActivateView() {
  GetMainFrame()->windows().Activate(window_);
  if (&window_.active_view() != view_) view_->setFocus();
}

void CheckingDialog::OnClosing(EditSession&) {
  view_ = nullptr;
  hide();
}

std::optional<SpellChoice> AskAboutFault(CEngChildFrame& window, const Fault& fault,
                                         bool in_check) {
  CSpellErrorDlg dialog(fault.kind, fault.text, window.window());
  dialog.AskWeb();
  if (!in_check) dialog.OfferNoCheckActions();
  dialog.KeepClearOf(window.GetCaretLine());
  return RunDialog(dialog) ? std::optional(dialog.choice) : std::nullopt;
}

bool CarryOut(EditSession& edit, const Fault& fault, const SpellChoice& choice) {
  if (!fault.IsStillThere()) {
    ShowAlert(str::kFaultIsGone);
    return false;
  }
  if (const int command = CorrectFault(edit, fault, choice)) GetMainFrame()->router().Run(command);
  return true;
}

}  // namespace quorvex
