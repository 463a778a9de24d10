#include "windows/dictionary/print/print_entries.h"

#include <QPainter>
#include <ctime>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "dialog_ids/dictionary.h"
#include "dictionary/list/dix_printout.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "windows/dictionary/dix_view.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/dialog_ext.h"
#include "windows/kit/font_picker.h"
#include "windows/layout/print/pdf_paper.h"
#include "windows/layout/print/printer.h"

namespace quorvex {
namespace {

class CDixPrtDlg : public CDialogExt {
 public:
  CDixPrtDlg(DisplaySettings& display, QWidget* parent)
      : CDialogExt(dlg::kDictionaryPrint, parent) {
    using namespace dlg::dictionary_print;
    SetCaptionIcon(cmd::kPrint);
    Bind(kColumns, display.dix_print_columns);
    Bind(kSteno, display.dix_print_steno);
    Bind(kNumbered, display.dix_print_numbers);
    Bind(kComments, display.dix_print_comments);
    Bind(kDates, display.dix_print_dates);
  }
};

/// Each letter has the same width in every text, so a text can be measured by adding up its
/// letters.
QFont PrintFont(const FontEntry& screen_font, int twips) {
  QFont font = ToQFont({.face = screen_font.face, .height = -1});
  font.setPixelSize(twips);
  font.setHintingPreference(QFont::PreferNoHinting);
  font.setKerning(false);
  font.setStyleStrategy(QFont::PreferNoShaping);
  return font;
}

TextWidth WidthsOf(const QFont& font) {
  const QFontMetricsF metrics(font);
  std::array<double, UCHAR_MAX + 1> widths;
  for (std::size_t byte = 0; byte < widths.size(); ++byte) {
    widths[byte] = metrics.horizontalAdvance(ToQt(std::string(1, static_cast<char>(byte))));
  }
  return [widths](std::string_view text) {
    double width = 0;
    for (const char c : text) width += widths[static_cast<unsigned char>(c)];
    return qRound(width);
  };
}

void DrawPage(QPainter& painter, const DixPage& page, const QFont& text_font,
              const QFont& steno_font) {
  for (const auto& [x, y, width, height] : page.bars)
    painter.fillRect(x, y, width, height, Qt::black);
  const int ascent = QFontMetrics(text_font).ascent();
  for (const DixPage::Text& text : page.texts) {
    painter.setFont(text.is_paper_steno ? steno_font : text_font);
    painter.drawText(text.x, text.y + ascent, ToQt(text.text));
  }
}

}  // namespace

QString WithPresentTime(const QString& title) {
  return title + ' ' + ToQt(FormatDateCell(std::time(nullptr), "%c"));
}

void PrintEntries(CDixView& view, PrintTarget target) {
  UserSettings& settings = GetUserSet().settings;
  if (!RunDialog(CDixPrtDlg(settings.display, &view))) return;
  view.SaveColumnWidths();
  const int size = DixPrintFontTwips(settings.display);
  const QFont text_font = PrintFont(settings.display.dix_font, size);
  const QFont steno_font = PrintFont(settings.display.steno_font, size);
  const DixPrintout printout(
      settings, {WidthsOf(text_font), WidthsOf(steno_font), QFontMetrics(text_font).height()});
  if (!printout.HasRoom()) {
    ShowAlert(str::kNoRoomToPrintEntries);
    return;
  }

  const std::filesystem::path name = view.dictionary().GetPathName().stem();
  const std::filesystem::path file = (GetUserSet().ResolveFolder("JOB") / name).concat(".pdf");
  std::unique_ptr<Paper> paper;
  if (target == PrintTarget::kPdf) {
    paper = std::make_unique<PdfPaper>(file);
  } else {
    paper = AskForPrinter(PathToQt(name), &view);
  }
  if (!paper) return;

  const PageLayout& layout = settings.document.page_layout;
  const std::vector<NumberedEntry> entries = EntriesToPrint(view.list());
  auto progress = StartProgress(cmd::kPrint, str::kWriting);
  progress->SetRange(0, std::ssize(entries));
  const bool is_whole = printout.Print(
      FromQt(WithPresentTime(PathToQt(name))), entries, [&](const DixPage& page, std::size_t done) {
        DrawPage(paper->NewPage({layout.page_width, layout.page_length}), page, text_font,
                 steno_font);
        return progress->Advance(static_cast<std::int64_t>(done));
      });
  progress.reset();
  if (is_whole && FinishAndTell(*paper) && target == PrintTarget::kPdf) {
    SendTextToMainFrame("Written: " + PathText(file));
  }
}

}  // namespace quorvex
