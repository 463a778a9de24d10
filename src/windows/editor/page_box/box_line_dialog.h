#pragma once

#include "settings/values/page_layout.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Style and thickness of one line of a page's box.
class CBoxLineDlg : public CDialogExt {
 public:
  CBoxLineDlg(const PageLayout& layout, int line, QWidget* parent);

  PageLayout layout;  ///< the layout with the changed lines, valid after OK
};

}  // namespace quorvex
