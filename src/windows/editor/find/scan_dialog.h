#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks which kinds of text a scan is to stop at.
class CScanDlg : public CDialogExt {
 public:
  CScanDlg(int flags, QWidget* parent);

  int flags;  ///< ScanFlags, without fields and direction
};

}  // namespace quorvex
