#pragma once

#include "dictionary/dix_entry.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Shows an entry, and lets the user change its steno, text, comment and AI data.
class CDixPropDlg : public CDialogExt {
 public:
  static constexpr int kAdded =
      52;  ///< the `result()` when the entry is to stand beside the old one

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
  /// False when the user would rather not lose the AI data.
  bool TakeFields();
};

}  // namespace quorvex
