#pragma once

#include <QPageSize>
#include <QPrinter>
#include <memory>

#include "settings/values/page_measures.h"
#include "windows/layout/print/paper.h"

class QWidget;

namespace quorvex {

/// What "Print setup" chooses.
struct PrinterSetup {
  QString printer;  ///< empty: the system's default one
  QPageSize paper;
  bool two_sided = false;
};

/// It lasts as long as the program runs. The paper is that of the user's pages at first.
PrinterSetup& GetPrinterSetup();
/// The user's setup for the printer of this name, or for the one that is set up when the system has
/// no such printer. Its name is empty when the system has none at all.
PrinterSetup GetDefaultPrinterInfo(const QString& name = {});
QSize SizeInTwips(const QPageSize& paper);

/// One job for a printer.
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

/// A job of this title, without a question. None when there is no printer, which has been said.
std::unique_ptr<PrinterPaper> OpenPrinter(const QString& title, const QString& printer = {});
/// The same after the system's print dialog; also none when that is cancelled.
std::unique_ptr<PrinterPaper> AskForPrinter(const QString& title, QWidget* parent);

}  // namespace quorvex
