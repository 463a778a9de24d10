#pragma once

#include <string>

#include "settings/values/print_settings.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// "Create PDF": what the file holds beside its pages, what its readers may do, and who signs it.
class CPDFDlg : public CDialogExt {
 public:
  /// The settings are those that "Print image options.." changes.
  CPDFDlg(PdfOptions& options, PrintSettings& settings, int current_page = 1,
          QWidget* parent = nullptr);

  std::string pages = "all";
  std::string volumes = "all";

 private:
  void ChooseSignatureFile();
};

}  // namespace quorvex
