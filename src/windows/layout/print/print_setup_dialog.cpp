#include "windows/layout/print/print_setup_dialog.h"

#include <QComboBox>
#include <QPrinterInfo>

#include "command_ids.h"
#include "dialog_ids/print.h"

namespace quorvex {

void PrinterControls::Bind(FormControls& form, PrinterSetup& setup) const {
  const QStringList printers = QPrinterInfo::availablePrinterNames();
  form.Control<QComboBox>(printer).setPlaceholderText(QObject::tr("No printer."));
  form.SetItems(printer, printers);
  form.BindChoice(printer, setup.printer, {printers.begin(), printers.end()});

  std::vector<QPageSize> sizes;
  for (const auto id : {QPageSize::Letter, QPageSize::Legal, QPageSize::A4}) sizes.emplace_back(id);
  if (std::ranges::count(sizes, setup.paper) == 0) sizes.push_back(setup.paper);
  std::vector<QString> names;
  for (const QPageSize& size : sizes) names.push_back(size.name());
  form.SetItems(paper, names);
  form.BindChoice(paper, setup.paper, sizes);
  form.Bind(two_sided, setup.two_sided);
}

PrintSetupDialog::PrintSetupDialog(QWidget* parent) : CDialogExt(dlg::kPrintSetup, parent) {
  using namespace dlg::print_setup;
  SetCaptionIcon(cmd::kPrintSetup);
  PrinterControls{kPrinter, kPaperSize, kTwoSided}.Bind(*this, setup_);
}

void PrintSetupDialog::accept() {
  CDialogExt::accept();
  GetPrinterSetup() = setup_;
}

}  // namespace quorvex
