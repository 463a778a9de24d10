#pragma once

#include <optional>

#include "editor/edit_observer.h"
#include "editor/spelling/fault.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CEngChildFrame;
class CEngView;

/// A window that stays beside a transcript's view, works on its faults and ends with it.
class CheckingDialog : public CDialogExt, private EditObserver {
 protected:
  CheckingDialog(int template_id, CEngChildFrame& window);

  /// False once the view has let go of its transcript.
  bool HasView() const { return view_ != nullptr; }
  CEngView& view() const { return *view_; }
  CEngChildFrame& transcript_window() const { return window_; }
  EditSession& edit() const;
  /// Commands go to the active window.
  void ActivateView();

 private:
  void OnClosing(EditSession& edit) override;

  CEngChildFrame& window_;
  CEngView* view_;
  EditWatch watch_;
};

/// Runs the error dialog clear of the caret. Nothing when cancelled.
std::optional<SpellChoice> AskAboutFault(CEngChildFrame& window, const Fault& fault,
                                         bool in_check = true);

/// CorrectFault and the command that it leaves. False, which the user is told, when the fault is no
/// longer there.
bool CarryOut(EditSession& edit, const Fault& fault, const SpellChoice& choice);

}  // namespace quorvex
