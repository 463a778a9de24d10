#pragma once

#include <string>

#include "settings/values/print_settings.h"
#include "windows/kit/dialog_ext.h"
#include "windows/layout/print/printer.h"

namespace quorvex {

/// "Print": which pages of a transcript are printed, and how.
class CPrintDlg : public CDialogExt {
 public:
  enum class Use {
    kPrinter,
    kPdf,   ///< has one copy
    kTask,  ///< of a delivery: the pages are chosen with each job, and the task keeps its printer
  };

  /// OK stores into the settings, and so does OK in the dialogs that this one opens.
  CPrintDlg(PrintSettings& settings, Use use, int current_page, QWidget* parent = nullptr);

  std::string pages = "all";
  std::string volumes = "all";
  /// The name of the one that was chosen.
  const QString& printer() const { return setup_.printer; }

  void accept() override;

 private:
  void EditMultiPageOptions();

  PrintSettings& settings_;
  Use use_;
  PrinterSetup setup_;
  QString first_printer_;
};

}  // namespace quorvex
