#pragma once

#include "settings/values/color_scheme.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// How the bar beside a transcript shows its steno. OK changes the scheme; the font is the user's
/// for all steno, and changes at once.
class CNoteOptDlg : public CDialogExt {
 public:
  explicit CNoteOptDlg(ColorScheme& scheme, QWidget* parent = nullptr);

 private:
  void ShowFont();
};

/// Lets the user choose the font of notes, and shows it everywhere.
void ChooseNotesFont(QWidget* parent);

}  // namespace quorvex
