#pragma once

#include "windows/kit/dialog_ext.h"
#include "windows/layout/print/printer.h"

namespace quorvex {

/// The ids of the controls with which a dialog lets the user choose a printer and its paper.
struct PrinterControls {
  int printer;
  int paper;
  int two_sided;

  /// Ties the controls to a setup, which changes with OK.
  void Bind(FormControls& form, PrinterSetup& setup) const;
};

/// "Print setup": the printer and paper for all printouts until the program ends.
class PrintSetupDialog : public CDialogExt {
 public:
  explicit PrintSetupDialog(QWidget* parent = nullptr);

  void accept() override;

 private:
  PrinterSetup setup_ = GetDefaultPrinterInfo();
};

}  // namespace quorvex
