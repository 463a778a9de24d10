#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// How briefs are suggested and shown. OK stores into the user's settings; the font and the two
/// lists are stored when their own windows are confirmed.
class CABSetDlg : public CDialogExt {
 public:
  explicit CABSetDlg(QWidget* parent);
};

}  // namespace quorvex
