#pragma once

#include <QPainter>
#include <QSize>
#include <QString>

#include "core/result.h"

class QPagedPaintDevice;

namespace quorvex {

/// Where pages go: to a printer (printer.h) or into a PDF file (pdf_paper.h).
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

  /// In twips, as the user has set the printer up.
  QSize size() const { return size_; }
  /// The painter counts in twips from the top left corner of the sheet; a font's pixel size is
  /// twips as well.
  QPainter& NewPage() { return NewPage(size_); }
  /// For a page with a size of its own. A printer turns and reduces it to fit its paper.
  QPainter& NewPage(const QSize& page);
  int page_count() const { return page_count_; }

  virtual Result Finish() = 0;

 protected:
  explicit Paper(const QSize& size) : size_(size) {}

  /// Makes the device ready for a page; the result is how many of its dots a twip takes.
  virtual double SetUpPage(const QSize& page) = 0;
  virtual QPagedPaintDevice& device() = 0;
  /// False when there was no page, or one could not be begun. To be called before the device goes.
  bool EndPages();

 private:
  QSize size_;
  QPainter painter_;
  int page_count_ = 0;
  bool failed_ = false;
};

/// Finishes, and says "Print error" with the reason when that fails.
bool FinishAndTell(Paper& paper);

}  // namespace quorvex
