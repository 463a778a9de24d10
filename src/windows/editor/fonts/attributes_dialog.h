#pragma once

#include "editor/fonts/run_fonts.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks for bold, italics and the like. OK keeps their measures in the user's settings.
class CAttrDlg : public CDialogExt {
 public:
  CAttrDlg(DocumentSettings& measures, QWidget* parent);

  TextAttributes attributes;
};

/// Tells what kind of text (TextRunType) stands at the cursor.
class CAttribDlg : public CDialogExt {
 public:
  CAttribDlg(int type, QWidget* parent);
};

}  // namespace quorvex
