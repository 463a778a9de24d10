#pragma once

#include "settings/values/color_scheme.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// How the bar beside a transcript shows steno. OK changes the scheme. The font is the same for all
/// steno and changes at once.
class CNoteOptDlg : public CDialogExt {
 public:
  explicit CNoteOptDlg(ColorScheme& scheme, QWidget* parent = nullptr);

 private:
  void ShowFont();
};

/// Lets the user choose the font for steno, and applies it in all windows.
void ChooseNotesFont(QWidget* parent);

}  // namespace quorvex
