#pragma once

#include <QBuffer>
#include <QPdfWriter>
#include <filesystem>

#include "layout/pdf/pdf_library.h"
#include "windows/layout/print/paper.h"

namespace quorvex {

/// Pages for a PDF file. They are drawn into memory, since only writing the file ourselves tells
/// of a full disk.
class PdfPaper final : public Paper {
 public:
  enum class Kind { kPlain, kArchival };  ///< the second is PDF/A-1b

  explicit PdfPaper(std::filesystem::path path, Kind kind = Kind::kPlain);
  ~PdfPaper() override;

  /// For outline, embedded files, permissions and signature, before Finish.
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
