#pragma once

#include <QDialog>

#include "windows/kit/dialog_form.h"

namespace quorvex {

class CDialogExt;

/// Sets zoom, transparency and place of another dialog, which shows every change at once. However
/// it is closed, the changes stay. This dialog can't be changed in the same way, so it always stays
/// usable.
class CCustomizeDlg : public QDialog {
 public:
  explicit CCustomizeDlg(CDialogExt& target);

 private:
  int Get(int id) const;
  void Set(int id, int number);
  void Reset();
  void Apply();

  CDialogExt& target_;
  DialogForm form_;
};

}  // namespace quorvex
