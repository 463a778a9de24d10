#pragma once

#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Numbers": how numbers are written in translation.
class CUNumDlg : public SheetPage {
 public:
  explicit CUNumDlg(const SheetContext& context);

 private:
  void BindKinds();
  void BindDigitRules();
  void BindTemplates();
};

}  // namespace quorvex
