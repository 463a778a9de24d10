#pragma once

#include "windows/settings/sheet_page.h"

namespace quorvex {

/// "Input": the writer, its links and keyboard, and the strokes that are commands.
class CUInputDlg : public SheetPage {
 public:
  explicit CUInputDlg(const SheetContext& context);

 private:
  void BindWriter();
  void BindLayout();
  void TestWriter();
  void SetUpSerialPort();
  void SetUpRealtimeLink();
  void SetUpReadLink();
};

}  // namespace quorvex
