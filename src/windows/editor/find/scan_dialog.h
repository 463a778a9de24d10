#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks which kinds of text a scan is to stop at.
class CScanDlg : public CDialogExt {
 public:
  CScanDlg(int flags, QWidget* parent);

  int flags;  ///< a combination of ScanFlags, without those for fields and direction
};

}  // namespace quorvex
