#pragma once

#include "windows/kit/dialog_ext.h"
#include "windows/layout/print/printer.h"

namespace quorvex {

/// The controls of a dialog that choose a printer and its paper.
struct PrinterControls {
  int printer;
  int paper;
  int two_sided;

  /// OK puts what they hold into the setup.
  void Bind(FormControls& form, PrinterSetup& setup) const;
};

/// "Print setup": where printouts go as long as the program runs.
class PrintSetupDialog : public CDialogExt {
 public:
  explicit PrintSetupDialog(QWidget* parent = nullptr);

  void accept() override;

 private:
  PrinterSetup setup_ = GetDefaultPrinterInfo();
};

}  // namespace quorvex
