#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

struct DocumentSettings;

/// The templates and formats of automatic by-lines. OK writes them to the settings.
class CByDlg : public CDialogExt {
 public:
  explicit CByDlg(QWidget* parent);  ///< edits the settings of the program's user
  CByDlg(DocumentSettings& settings, QWidget* parent);
};

}  // namespace quorvex
