#include "windows/layout/print/pdf_dialog.h"

#include "command_ids.h"
#include "dialog_ids/print.h"
#include "windows/kit/file_picker.h"
#include "windows/layout/print/print_dialog.h"

namespace quorvex {

using namespace dlg::create_pdf;

CPDFDlg::CPDFDlg(PdfOptions& options, PrintSettings& settings, const std::string& current_page,
                 QWidget* parent)
    : CDialogExt(dlg::kCreatePdf, parent) {
  SetCaptionIcon(cmd::kCreatePdf);
  BindName(kSignature, options.pdf_signature);
  Bind(kLocation, options.pdf_sig_location);
  Bind(kContact, options.pdf_sig_contact);
  Bind(kArchival, options.pdfa);
  Bind(kAutoIndex, options.pdf_autoix);
  Bind(kExhibits, options.pdf_exhibits);
  Bind(kPrinting, options.pdf_printable);
  Bind(kCopying, options.pdf_copyable);
  Bind(kAnnotations, options.pdf_annotatable);
  for (const int permission : {kPrinting, kCopying, kAnnotations}) {
    EnableWhen(permission, [this] { return !IsChecked(kArchival); });
  }
  OnClick(kBrowse, [this] { ChooseSignatureFile(); });
  OnClick(kImageOptions, [this, &settings, current_page] {
    CPrintDlg dialog(settings, CPrintDlg::Use::kPdf, current_page, this);
    dialog.SetText(dlg::print::kPages, pages);
    dialog.SetText(dlg::print::kVolumes, volumes);
    dialog.FocusControl(dlg::print::kPages);
    if (!RunDialog(dialog)) return;
    pages = dialog.pages;
    volumes = dialog.volumes;
    // Otherwise the keyboard would stay on this button, and Enter would open its dialog again.
    FocusControl(dlg::kOk);
  });
}

void CPDFDlg::ChooseSignatureFile() {
  CFilePicker picker(CFilePicker::kOpen, "pfx", {}, CFilePicker::kFileMustExist,
                     "Digital signature files (*.pfx, *.p12)|*.pfx;*.p12||", this);
  if (RunDialog(picker)) SetText(kSignature, picker.GetFilePath());
}

}  // namespace quorvex
