#include "windows/layout/print/printer.h"

#include <QDir>
#include <QLibrary>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinterInfo>
#include <QStorageInfo>
#include <algorithm>

#include "core/prompts.h"
#include "layout/layout_options.h"
#include "settings/user_set.h"
#include "string_ids/layout.h"
#include "windows/kit/run_dialog.h"

namespace quorvex {
namespace {

QPageSize PaperOfUser() {
  const PageLayout layout = MakeReadable(GetUserSet().settings.document.page_layout);
  return QPageSize(QSizeF(layout.page_width, layout.page_length) / kTwipsPerInch, QPageSize::Inch);
}

QSize SheetInTwips(const QPrinter& printer) {
  return (printer.pageLayout().fullRect(QPageLayout::Inch).size() * kTwipsPerInch).toSize();
}

std::unique_ptr<QPrinter> MakePrinter(const QString& title, const QString& name) {
  const PrinterSetup setup = GetDefaultPrinterInfo(name);
  if (setup.printer.isEmpty()) {
    ShowAlert(str::kPrintError, Buttons::kOk, "No printer.");
    return nullptr;
  }
  auto printer = std::make_unique<QPrinter>(QPrinterInfo::printerInfo(setup.printer),
                                            QPrinter::HighResolution);
  printer->setDocName(title);
  printer->setCreator(QStringLiteral("Quorvex"));
  printer->setFullPage(true);
  printer->setPageSize(setup.paper);
  printer->setDuplex(setup.two_sided ? QPrinter::DuplexLongSide : QPrinter::DuplexNone);
  return printer;
}

/// Cancels a print job. Qt can't abort a job with CUPS: it sends whatever was drawn. So the job
/// gets an impossible range of pages, for which CUPS rejects it.
void Withdraw(QPrinter& printer) {
  if (printer.abort()) return;
  const auto cups_options = static_cast<QPrintEngine::PrintEnginePropertyKey>(0xFE00);
  printer.printEngine()->setProperty(cups_options, QStringList{"page-ranges", "2-1"});
}

/// What the print system has answered to the job that Qt has just handed to it, since Qt doesn't
/// tell. It's CUPS, whose library Qt has loaded for that.
Result GetAnswerToJob() {
  constexpr int kCupsVersion = 2;
  constexpr int kLastSuccess = 0xFF;
  const auto resolve = [](const char* name) {
    return QLibrary::resolve(QStringLiteral("cups"), kCupsVersion, name);
  };
  const auto get_status = reinterpret_cast<int (*)()>(resolve("cupsLastError"));
  const auto get_message = reinterpret_cast<const char* (*)()>(resolve("cupsLastErrorString"));
  if (!get_status || !get_message || get_status() <= kLastSuccess) return Result::Ok();
  return Result::Failure(std::string("Nothing was printed. ") + get_message());
}

}  // namespace

PrinterSetup& GetPrinterSetup() {
  static PrinterSetup setup{{}, PaperOfUser()};
  return setup;
}

PrinterSetup GetDefaultPrinterInfo(const QString& name) {
  PrinterSetup setup = GetPrinterSetup();
  const QStringList printers = QPrinterInfo::availablePrinterNames();
  for (const QString& wanted : {name, setup.printer, QPrinterInfo::defaultPrinterName()}) {
    if (!printers.contains(wanted)) continue;
    setup.printer = wanted;
    return setup;
  }
  setup.printer = printers.value(0);
  return setup;
}

QSize SizeInTwips(const QPageSize& paper) {
  constexpr int kTwipsPerPoint = 20;
  return paper.sizePoints() * kTwipsPerPoint;
}

PrinterPaper::PrinterPaper(std::unique_ptr<QPrinter> printer)
    : Paper(SheetInTwips(*printer)), printer_(std::move(printer)) {}

PrinterPaper::~PrinterPaper() {
  if (printer_->printerState() == QPrinter::Active) Withdraw(*printer_);
  EndPages();
}

double PrinterPaper::SetUpPage(const QSize& page) {
  printer_->setPageOrientation(page.width() > page.height() ? QPageLayout::Landscape
                                                            : QPageLayout::Portrait);
  const QSizeF sheet = SheetInTwips(*printer_);
  const double fit = std::min({1.0, sheet.width() / page.width(), sheet.height() / page.height()});
  return fit * printer_->resolution() / kTwipsPerInch;
}

Result PrinterPaper::Finish() {
  if (!QPrinterInfo::availablePrinterNames().contains(printer_->printerName())) {
    return Result::Failure("No printer.");
  }
  // Qt doesn't report either that the job's temporary file is incomplete because the disk is full.
  constexpr qint64 kRoomForFonts = 4 << 20;
  const QStorageInfo disk(QDir::tempPath());
  if (disk.isValid() && disk.bytesAvailable() < kRoomForFonts) {
    return Result::Failure("The disk for temporary files is full. Nothing was printed.");
  }
  if (!EndPages()) return Result::Failure("Printer not initialized.");
  const bool is_file = !printer_->outputFileName().isEmpty();
  return is_file ? Result::Ok() : GetAnswerToJob();
}

std::unique_ptr<PrinterPaper> OpenPrinter(const QString& title, const QString& printer) {
  std::unique_ptr<QPrinter> made = MakePrinter(title, printer);
  return made ? std::make_unique<PrinterPaper>(std::move(made)) : nullptr;
}

std::unique_ptr<PrinterPaper> AskForPrinter(const QString& title, QWidget* parent) {
  std::unique_ptr<QPrinter> printer = MakePrinter(title, {});
  if (!printer) return nullptr;
  QPrintDialog dialog(printer.get(), parent);
  dialog.setOptions(QPrintDialog::PrintCollateCopies | QPrintDialog::PrintShowPageSize);
  if (!RunDialog(dialog)) return nullptr;
  GetPrinterSetup().printer = printer->printerName();
  return std::make_unique<PrinterPaper>(std::move(printer));
}

}  // namespace quorvex
