#pragma once

#include "settings/values/paragraph_format.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Edits the tab stops of a format directly, so there is no Cancel.
class CTabsDlg : public CDialogExt {
 public:
  CTabsDlg(PghFormatData& format, QWidget* parent);

 private:
  void Fill(int selected);

  PghFormatData& format_;
};

}  // namespace quorvex
