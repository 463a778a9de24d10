#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks for a stroke of the notes: by its number, or as the first of a fold.
class CGotoFoldDlg : public CDialogExt {
 public:
  CGotoFoldDlg(int stroke_number, int fold_size, QWidget* parent = nullptr);

  int stroke_number;  ///< from 1
  int fold_size;
};

}  // namespace quorvex
