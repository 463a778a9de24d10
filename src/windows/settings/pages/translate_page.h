#pragma once

#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Translate": the switches of the translator.
class CUTranDlg : public SheetPage {
 public:
  explicit CUTranDlg(const SheetContext& context);

 private:
  void BindBorders();
};

}  // namespace quorvex
