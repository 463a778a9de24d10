#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks which stroke of the notes to go to, by its number or by that of a fold, whose first stroke
/// is meant.
class CGotoFoldDlg : public CDialogExt {
 public:
  CGotoFoldDlg(int stroke_number, int fold_size, QWidget* parent = nullptr);

  int stroke_number;  ///< counted from 1
  int fold_size;
};

}  // namespace quorvex
