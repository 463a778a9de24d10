#pragma once

#include "translation/session/session_modes.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CMainFrame;
class CWriter;

/// The switches for editing and for a running translation. The caller fills the members before
/// running the dialog and applies them after OK. Only the switches for single outputs, the
/// statistics and the writer's link take effect at once.
class CToglDlg : public CDialogExt {
 public:
  explicit CToglDlg(CMainFrame& frame);

  bool letterkeys = false;
  bool insert = false;
  bool multiscan = false;
  bool realtime_output = false;
  bool speech_input = false;
  StrokeMode mode = StrokeMode::kNormal;
  bool external_input = false;
  bool deny_saving = false;

  void setVisible(bool visible) override;
  void done(int result) override;

 private:
  /// The writer of the running translation. It is looked up each time, since the translation may
  /// end while the dialog is open.
  CWriter* FindWriter() const;
  void SwitchLink(bool on);
  void SwitchOneOutput();
  void ClearStatistics();

  CMainFrame& frame_;
  bool is_suspended_ = false;
};

}  // namespace quorvex
