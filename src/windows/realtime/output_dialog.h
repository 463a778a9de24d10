#pragma once

#include "settings/values/output_settings.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class COutReal;

/// "Output format": all settings of one realtime output.
class COutDlg : public CDialogExt {
 public:
  explicit COutDlg(const OutputSettings& preset, QWidget* parent = nullptr);

  /// The output that is being changed: one that writes a shared file can go on in another.
  COutReal* running = nullptr;
  OutputSettings output;  ///< the preset; after OK what the user has made of it

  void accept() override;

 private:
  void BindConnection();
  void ChooseConnection();
  void BindText();
  void BindDisplay();
  void BindCaptions();
  void EnableByType();
  void ChooseType();
  void SetUpConnection();
  void AskForFolder();
  void AskForHost();
  void EditEncoderCommands();
  void ShowReceiver();
};

}  // namespace quorvex
