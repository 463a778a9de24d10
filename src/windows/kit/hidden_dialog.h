#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Shows a text in full that is seen only in part elsewhere.
class CHiddenDlg : public CDialogExt {
 public:
  explicit CHiddenDlg(const AnyText& text, QWidget* parent = nullptr);
};

}  // namespace quorvex
