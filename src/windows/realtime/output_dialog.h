#pragma once

#include "settings/values/output_settings.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class COutReal;

/// "Output format": all settings of one realtime output.
class COutDlg : public CDialogExt {
 public:
  explicit COutDlg(const OutputSettings& preset, QWidget* parent = nullptr);

  /// The output that is being changed, or null. If it writes a shared file, the dialog can move it
  /// to another file.
  COutReal* running = nullptr;
  OutputSettings output;  ///< the settings to begin with; after OK with the user's changes

  void accept() override;

 private:
  void BindConnection();
  void ChooseConnection();
  void BindText();
  void BindDisplay();
  void BindCaptions();
  void EnableByType();
  void ChooseType();
  bool IsWritingSharedFile() const;
  void SetUpConnection();
  void AskForFolder();
  void AskForHost();
  void EditEncoderCommands();
  void ShowReceiver();
};

}  // namespace quorvex
