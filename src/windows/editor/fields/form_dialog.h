#pragma once

#include "editor/fields/form_filler.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CEngChildFrame;

/// Asks for the contents of one blank after another, until the filler has no more.
class CFormDlg : public CDialogExt {
 public:
  /// `filler` must stand at a blank.
  CFormDlg(FormFiller& filler, CEngChildFrame& window);

  void accept() override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void ShowBlank();
  void GoOn(bool blank_waits);
  void TypeSpeaker();
  void TypeTimeDate();

  FormFiller& filler_;
  CEngChildFrame& window_;
  EditSession& edit_;
};

}  // namespace quorvex
