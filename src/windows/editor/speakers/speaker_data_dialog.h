#pragma once

#include "settings/values/speaker_entry.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Edits one speaker, and the names of the user's groups. Cancel leaves both as they were.
class CSpeakerDataDlg : public CDialogExt {
 public:
  CSpeakerDataDlg(SpeakerEntry speaker, bool of_master_list, QWidget* parent);

  /// The name as it was typed, with letters that the speaker entry can't store.
  std::u16string GetCurrentName() const;

  SpeakerEntry speaker;

 private:
  void OnGroupNumberChange();
  /// The name of the group whose number is shown.
  std::string& GroupName();

  std::vector<std::string> groups_;
};

}  // namespace quorvex
