#pragma once

#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Edit": the switches of the editor and of globals.
class CUEditDlg : public SheetPage {
 public:
  explicit CUEditDlg(const SheetContext& context);

 private:
  void OpenPlayback();
};

}  // namespace quorvex
