#pragma once

#include "editor/fonts/run_fonts.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks for bold, italics and other attributes. OK keeps their measures in the user's settings.
class CAttrDlg : public CDialogExt {
 public:
  CAttrDlg(DocumentSettings& measures, QWidget* parent);

  TextAttributes attributes;
};

/// Shows which kind of text (TextRunType) is at the cursor.
class CAttribDlg : public CDialogExt {
 public:
  CAttribDlg(int type, QWidget* parent);
};

}  // namespace quorvex
