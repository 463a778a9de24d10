#include "windows/layout/print/printout.h"

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/files/job_files.h"
#include "document/files/partial_texts.h"
#include "document/files/saving_for_copy.h"
#include "document/files/texts_elsewhere.h"
#include "layout/pdf/transcript_outline.h"
#include "layout/print/print_fonts.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/layout.h"
#include "windows/kit/desktop_programs.h"
#include "windows/kit/qt_text.h"
#include "windows/layout/page_painter.h"
#include "windows/layout/print/pdf_paper.h"
#include "windows/layout/print/printer.h"
#include "windows/layout/watermark.h"

namespace quorvex {
namespace {

void PaintPlaced(QPainter& painter, const PagePainter& pages, const PlacedPage& placed) {
  painter.save();
  painter.translate(placed.place.left, placed.place.top);
  painter.scale(placed.place.scale_x, placed.place.scale_y);
  pages.PaintPaper(painter, placed.page);
  painter.restore();
}

/// The printout of a transcript, with the fonts that are needed to draw its sheets.
class Printout {
 public:
  Printout(CEngDoc& document, const PrintJob& job)
      : settings_(job.settings),
        fonts_(PrintFonts(document, job.settings)),
        run_(document, GetUserSet(), job, fonts_) {}

  CEngDoc& document() { return run_.document(); }
  bool IsWhole() const { return run_.IsWhole(); }
  std::vector<std::string> missing_pictures() const { return pictures_.ListMissing(); }

  /// Draws all sheets. False when there is no page to print or the user has cancelled.
  bool Draw(Paper& paper, Progress& progress, TranscriptOutline* outline = nullptr) {
    if (run_.IsEmpty()) {
      ShowAlert(str::kPrintRangeNotFound);
      return false;
    }
    progress.SetRange(0, run_.page_count());
    while (progress.Advance(run_.pages_done())) {
      const std::optional<Sheet> sheet = run_.NextSheet();
      if (!sheet) return true;
      Paint(paper.NewPage({sheet->width, sheet->height}), *sheet);
      if (outline) outline->Record(*sheet);
    }
    return false;
  }

 private:
  void Paint(QPainter& painter, const Sheet& sheet) {
    const PagePainter pages(fonts_, &pictures_);
    if (!sheet.pages.empty()) PaintWatermark(painter, settings_, {sheet.width, sheet.height});
    for (const PlacedPage& page : sheet.pages) PaintPlaced(painter, pages, page);
    PaintPlaced(painter, pages, sheet.own);
  }

  PrintSettings settings_;
  PageFonts fonts_;
  PagePictures pictures_{
      [this](const std::string& name) { return FindNamedFile(document().GetPath(), name); }};
  PrintRun run_;
};

/// Asks for the password and signs the PDF. Without the password, the file stays unsigned.
void AskToSign(CPdfLibrary& pdf, const PdfOptions& options) {
  std::string password;
  if (options.pdf_signature.empty() || !AskForText(str::kPassword, password)) return;
  pdf.Sign({StoredPath(options.pdf_signature, GetUserSet().ResolveFolder("USER")),
            NarrowToUtf8(password), StdStringToWString(options.pdf_sig_location),
            StdStringToWString(options.pdf_sig_contact)});
}

void TellOfMissing(int message, std::vector<std::string> names) {
  constexpr std::size_t kMostNames = 10;
  if (names.empty()) return;
  if (names.size() > kMostNames) {
    names.resize(kMostNames);
    names.push_back("...");
  }
  ShowAlert(message, Buttons::kOk, JoinStrings(names, '\n'));
}

}  // namespace

bool PrintTranscript(CEngDoc& document, PrintJob job) {
  const auto paper =
      OpenPrinter(PathToQt(document.GetPath().stem()), ToQt(job.settings.print_device));
  if (!paper) return false;
  job.two_sided = paper->IsTwoSided();
  Printout printout(document, job);
  if (!printout.Draw(*paper, *StartProgress(cmd::kPrint, str::kPrinting))) return false;
  const bool is_printed = FinishAndTell(*paper);
  if (is_printed) TellOfMissing(str::kPicturesAreMissing, printout.missing_pictures());
  return is_printed;
}

bool WritePdfFile(CEngDoc& document, PrintJob job, const PdfOptions& options,
                  const std::filesystem::path& path) {
  SaveBeforeExport(document.GetPath());
  job.settings.copies = 1;
  Printout printout(document, job);
  TranscriptOutline outline(printout.document(), GetUserSet(), options);
  PdfPaper paper(path, options.pdfa != 0 ? PdfPaper::Kind::kArchival : PdfPaper::Kind::kPlain);
  if (!printout.Draw(paper, *StartProgress(cmd::kCreatePdf, str::kExporting), &outline))
    return false;
  outline.AddTo(paper.pdf());
  ApplyPermissions(paper.pdf(), options, GetUserSet());
  AskToSign(paper.pdf(), options);
  if (const Result saved = paper.Finish(); !saved) {
    ShowAlert(str::kPdfNotWritten, Buttons::kOk, saved.reason());
    return false;
  }
  if (!printout.IsWhole()) KeepAsPartialText(path);
  TellOfMissing(options.pdfa != 0 ? str::kArchiveHasNoExhibits : str::kExhibitsNotEmbedded,
                outline.missing_exhibits());
  TellOfMissing(str::kPicturesAreMissing, printout.missing_pictures());
  return true;
}

std::filesystem::path GetPdfPath(const CEngDoc& document, std::string_view suffix) {
  return FindPlaceOfOutput(document.GetPath(),
                           document.GetPath().stem().concat(suffix).concat(".pdf"));
}

void OpenPdfFile(const std::filesystem::path& path) { ShowOnDesktop(path, str::kPdfNotOpened); }

void DrawCoverPage(Paper& paper, std::u16string_view text, CoverKind kind) {
  const CUserSet& user = GetUserSet();
  const PageFonts fonts(
      [face = GetUsersFont(user)](const CTextUnit& unit) { return GetCoverFont(face, unit.font); });
  const Sheet sheet =
      MakeCoverPage(text, kind, MakeReadable(user.settings.document.page_layout), fonts);
  PaintPlaced(paper.NewPage({sheet.width, sheet.height}), PagePainter(fonts), sheet.own);
}

}  // namespace quorvex
