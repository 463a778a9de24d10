#pragma once

#include <QPageSize>
#include <QPrinter>
#include <memory>

#include "settings/values/page_measures.h"
#include "windows/layout/print/paper.h"

class QWidget;

namespace quorvex {

/// The choices of "Print setup".
struct PrinterSetup {
  QString printer;  ///< if empty, the system's default printer
  QPageSize paper;
  bool two_sided = false;
};

/// The present setup, which lasts until the program ends. It begins with the paper size of the
/// user's pages.
PrinterSetup& GetPrinterSetup();
/// The user's setup for the printer with this name. If the system has no such printer, it is that
/// of the printer in "Print setup". The result has an empty name if there is no printer at all.
PrinterSetup GetDefaultPrinterInfo(const QString& name = {});
QSize SizeInTwips(const QPageSize& paper);

/// A printout that goes to a printer as one job.
class PrinterPaper final : public Paper {
 public:
  explicit PrinterPaper(std::unique_ptr<QPrinter> printer);
  ~PrinterPaper() override;

  bool IsTwoSided() const { return printer_->duplex() != QPrinter::DuplexNone; }
  Result Finish() override;

 private:
  double SetUpPage(const QSize& page) override;
  QPagedPaintDevice& device() override { return *printer_; }

  std::unique_ptr<QPrinter> printer_;
};

/// Begins a print job with this title without asking. Null when there is no printer; the user has
/// been told then.
std::unique_ptr<PrinterPaper> OpenPrinter(const QString& title, const QString& printer = {});
/// As OpenPrinter, but shows the system's print dialog first. Also null when that is cancelled.
std::unique_ptr<PrinterPaper> AskForPrinter(const QString& title, QWidget* parent);

}  // namespace quorvex
