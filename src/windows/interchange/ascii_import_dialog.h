#pragma once

#include "interchange/text/plain_text_reader.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks how plain text is to be read.
class CAscInDlg : public CDialogExt {
 public:
  explicit CAscInDlg(TextImportOptions& options, QWidget* parent = nullptr);
};

}  // namespace quorvex
