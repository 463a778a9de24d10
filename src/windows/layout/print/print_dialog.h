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
    kPdf,  ///< always a single copy
    /// For a task of a delivery: pages are chosen for each job, and the printer is stored with the
    /// task.
    kTask,
  };

  /// `settings` are changed by OK in this dialog, and also by OK in the dialogs that it opens.
  CPrintDlg(PrintSettings& settings, Use use, const std::string& current_page,
            QWidget* parent = nullptr);

  std::string pages = "all";
  std::string volumes = "all";
  /// The name of the chosen printer.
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
