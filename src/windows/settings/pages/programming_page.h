#pragma once

#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Programming": the lists that are edited as text.
class CUAdvancedDlg : public SheetPage {
 public:
  explicit CUAdvancedDlg(const SheetContext& context);

 private:
  void EditChosenList();
};

}  // namespace quorvex
