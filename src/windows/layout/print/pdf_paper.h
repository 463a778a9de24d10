#pragma once

#include <QBuffer>
#include <QPdfWriter>
#include <filesystem>

#include "layout/pdf/pdf_library.h"
#include "windows/layout/print/paper.h"

namespace quorvex {

/// Pages of a PDF file. They are drawn into memory and written by ourselves, since Qt wouldn't
/// report a full disk.
class PdfPaper final : public Paper {
 public:
  enum class Kind { kPlain, kArchival };  ///< kArchival is PDF/A-1b

  explicit PdfPaper(std::filesystem::path path, Kind kind = Kind::kPlain);
  ~PdfPaper() override;

  /// Used before Finish to add an outline, embedded files, permissions and a signature.
  CPdfLibrary& pdf() { return pdf_; }
  Result Finish() override;

 private:
  double SetUpPage(const QSize& page) override;
  QPagedPaintDevice& device() override { return writer_; }

  std::filesystem::path path_;
  QBuffer pages_;
  QPdfWriter writer_{&pages_};
  CPdfLibrary pdf_;
};

}  // namespace quorvex
