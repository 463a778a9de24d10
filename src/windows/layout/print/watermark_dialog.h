#pragma once

#include "settings/values/print_settings.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// "Watermark settings": the text behind drafts and, if the user wants it, behind other printouts.
class CWMarkDlg : public CDialogExt {
 public:
  explicit CWMarkDlg(PrintSettings& settings, QWidget* parent = nullptr);
};

}  // namespace quorvex
