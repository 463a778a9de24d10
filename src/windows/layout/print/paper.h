#pragma once

#include <QPainter>
#include <QSize>
#include <QString>

#include "core/result.h"

class QPagedPaintDevice;

namespace quorvex {

/// Where pages are drawn: a printer (printer.h) or a PDF file (pdf_paper.h).
///
///   std::unique_ptr<Paper> paper;
///   if (pdf) paper = std::make_unique<PdfPaper>(user.ResolveFolder("JOB", name + ".pdf"));
///   else paper = AskForPrinter(title, parent);
///   if (!paper) return;
///   while (more) DrawPage(paper->NewPage());
///   FinishAndTell(*paper);
///
/// Nothing comes out, and no file changes, unless Finish is called.
class Paper {
 public:
  virtual ~Paper() = default;

  /// The size of a page in twips, as the user has set up the printer.
  QSize size() const { return size_; }
  /// Begins a new page. The painter counts in twips from the top left corner of the sheet, and the
  /// pixel size of a font is in twips too.
  QPainter& NewPage() { return NewPage(size_); }
  /// Begins a page with a size of its own. A printer turns it and makes it smaller, so that it fits
  /// its paper.
  QPainter& NewPage(const QSize& page);
  int page_count() const { return page_count_; }

  virtual Result Finish() = 0;

 protected:
  explicit Paper(const QSize& size) : size_(size) {}

  /// Prepares the device for a page. Returns how many of its dots a twip is.
  virtual double SetUpPage(const QSize& page) = 0;
  virtual QPagedPaintDevice& device() = 0;
  /// Ends the drawing. False if there were no pages, or if one couldn't be begun. Must be called
  /// before the device is destroyed.
  bool EndPages();

 private:
  QSize size_;
  QPainter painter_;
  int page_count_ = 0;
  bool failed_ = false;
};

/// Finishes the printout. If that fails, shows "Print error" with the reason.
bool FinishAndTell(Paper& paper);

}  // namespace quorvex
