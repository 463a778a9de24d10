#include "windows/layout/print/pdf_paper.h"

#include "windows/kit/qt_text.h"
#include "windows/layout/print/printer.h"

namespace quorvex {

PdfPaper::PdfPaper(std::filesystem::path path, Kind kind)
    : Paper(SizeInTwips(GetPrinterSetup().paper)), path_(std::move(path)) {
  pages_.open(QIODevice::WriteOnly);
  writer_.setResolution(kTwipsPerInch);
  writer_.setTitle(PathToQt(path_.stem()));
  writer_.setCreator(QStringLiteral("Quorvex"));
  if (kind == Kind::kArchival) {
    writer_.setPdfVersion(QPagedPaintDevice::PdfVersion_A1b);
    pdf_.SetPDFAMode();
  }
}

PdfPaper::~PdfPaper() { EndPages(); }

double PdfPaper::SetUpPage(const QSize& page) {
  const QPageSize size(QSizeF(page) / kTwipsPerInch, QPageSize::Inch, {}, QPageSize::ExactMatch);
  writer_.setPageLayout(QPageLayout(size, QPageLayout::Portrait, {}));
  return 1;
}

Result PdfPaper::Finish() {
  if (!EndPages()) return Result::Failure("There is no page for the file.");
  pdf_.SetPages(pages_.data().toStdString());
  return pdf_.SaveToFile(path_);
}

}  // namespace quorvex
