#pragma once

#include <optional>

#include "editor/edit_observer.h"
#include "editor/spelling/fault.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CEngChildFrame;
class CEngView;

/// A window beside a transcript's view that works on the faults in its text. It closes when the
/// view does.
class CheckingDialog : public CDialogExt, private EditObserver {
 protected:
  CheckingDialog(int template_id, CEngChildFrame& window);

  /// False once the view has let go of its transcript.
  bool HasView() const { return view_ != nullptr; }
  CEngView& view() const { return *view_; }
  CEngChildFrame& transcript_window() const { return window_; }
  EditSession& edit() const;
  /// Gives the view the keyboard, since commands go to the active window.
  void ActivateView();

 private:
  void OnClosing(EditSession& edit) override;

  CEngChildFrame& window_;
  CEngView* view_;
  EditWatch watch_;
};

/// Asks what to do about a fault. The dialog leaves the caret in sight. Nothing when cancelled.
std::optional<SpellChoice> AskAboutFault(CEngChildFrame& window, const Fault& fault,
                                         bool in_check = true);

/// Corrects a fault and runs the command that belongs to the choice, if there is one. If the fault
/// is no longer in the text, the user is told and it returns false.
bool CarryOut(EditSession& edit, const Fault& fault, const SpellChoice& choice);

}  // namespace quorvex
