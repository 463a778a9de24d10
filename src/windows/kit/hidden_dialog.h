#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Shows the full text of something that is cut off elsewhere.
class CHiddenDlg : public CDialogExt {
 public:
  explicit CHiddenDlg(const AnyText& text, QWidget* parent = nullptr);
};

}  // namespace quorvex
