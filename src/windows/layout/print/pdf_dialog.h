#pragma once

#include <string>

#include "settings/values/print_settings.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// "Create PDF": what the file contains besides its pages, what readers are allowed to do with it,
/// and who signs it.
class CPDFDlg : public CDialogExt {
 public:
  /// `settings` are changed by the button "Print image options..".
  CPDFDlg(PdfOptions& options, PrintSettings& settings, const std::string& current_page = "1",
          QWidget* parent = nullptr);

  std::string pages = "all";
  std::string volumes = "all";

 private:
  void ChooseSignatureFile();
};

}  // namespace quorvex
