#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The user's settings for dictation. OK stores them.
class CSpeechOptDlg : public CDialogExt {
 public:
  explicit CSpeechOptDlg(QWidget* parent = nullptr);
};

}  // namespace quorvex
