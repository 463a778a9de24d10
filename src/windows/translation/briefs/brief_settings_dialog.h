#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// How briefs are suggested and shown. OK stores it in the user's settings. The font and the two
/// lists are stored when their own dialogs are confirmed.
class CABSetDlg : public CDialogExt {
 public:
  explicit CABSetDlg(QWidget* parent);
};

}  // namespace quorvex
