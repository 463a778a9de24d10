#pragma once

#include "dictionary/dix_entry.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Shows an entry, and lets the user change its steno, text, comment and AI data.
class CDixPropDlg : public CDialogExt {
 public:
  static constexpr int kAdded =
      52;  ///< the `result()` when the changed entry is to be stored beside the old one

  explicit CDixPropDlg(DixEntry entry, QWidget* parent = nullptr);

  DixEntry entry;

  void accept() override;

 private:
  void ShowKey();
  void ShowDefinition();
  bool HasAdvanced() const;
  void OnStenoButton();
  void OnTextButton();
  void OnAdvanced();
  void EditMacro(const std::string& name);
  void TakeText();
  /// Takes the values of the fields into `entry`. False when a value is wrong, or when the user
  /// refuses to lose the AI data.
  bool TakeFields();
};

}  // namespace quorvex
