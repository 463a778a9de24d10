#include "windows/notes/notes_output.h"

#include <QFontMetricsF>
#include <QtMath>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "dialog_ids/notes.h"
#include "document/files/job_files.h"
#include "document/notes/notes_blocks.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/editor.h"
#include "string_ids/layout.h"
#include "string_ids/notes.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/file_picker.h"
#include "windows/layout/print/pdf_paper.h"
#include "windows/layout/print/printer.h"
#include "windows/notes/note_child_frame.h"
#include "writers/notes/notes_page.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using namespace dlg::notes_output;

// All in twips.
constexpr int kUnprintedEdge = 360;
constexpr int kBarBeforeColumn = 50;
constexpr int kBarWidth = 15;

QFont PrintedFont() {
  constexpr int kTwipsPerUnit = 14;  // 0.7 points
  QFont font("Courier New");
  font.setStyleHint(QFont::TypeWriter);
  font.setHintingPreference(QFont::PreferNoHinting);
  const int height = GetUserSet().settings.display.steno_font.height;
  font.setPixelSize(kTwipsPerUnit * std::max(std::abs(height), 1));
  return font;
}

class NotesPrinter {
 public:
  NotesPrinter(Paper& paper, NoteLines& lines) : paper_(paper), lines_(lines) {}

  /// Draws the next page. False when a stroke can't be read.
  bool DrawPage(const QString& name) {
    QPainter& painter = paper_.NewPage({layout_.page_width, layout_.page_length});
    painter.setFont(font_);
    DrawLine(painter, layout_.left_offset, 0,
             name + ResourceText(str::kStatusPage) + QString::number(paper_.page_count()));
    for (int column = 0; column < page_.columns && !IsDone(); ++column) {
      if (!DrawColumn(painter, column)) return false;
    }
    return true;
  }
  bool IsDone() const { return lines_.done() == lines_.count(); }

 private:
  bool DrawColumn(QPainter& painter, int column) {
    const int x = layout_.left_offset + column * column_width_;
    if (column > 0) {
      painter.fillRect(x - kBarBeforeColumn, 0, kBarWidth, layout_.page_length, Qt::black);
    }
    const bool is_last = column + 1 == page_.columns;
    const int width = is_last ? layout_.page_width - NotesPage::kRightMargin - x : column_width_;
    const auto room = std::max<qsizetype>(qFloor(width / letter_width_), lines_.Width()) - 1;
    for (int row = 0; row < page_.lines && !IsDone(); ++row) {
      std::string line;
      if (!lines_.Next(line)) return false;
      QString text = ToQt(line);
      if (text.size() > room) text = text.left(room - 1) + QChar(u'…');
      DrawLine(painter, x, NotesPage::kHeadingLines + row, text);
    }
    return true;
  }

  void DrawLine(QPainter& painter, int x, int row, const QString& text) const {
    painter.drawText(x, kUnprintedEdge + row * line_height_ + ascent_, text);
  }

  Paper& paper_;
  NoteLines& lines_;
  const PageLayout layout_ = GetUserSet().settings.document.page_layout;
  const QFont font_ = PrintedFont();
  const qreal letter_width_ = QFontMetricsF(font_).horizontalAdvance('A');
  const int line_height_ = QFontMetrics(font_).height();
  const int ascent_ = QFontMetrics(font_).ascent();
  const int column_width_ = qCeil(letter_width_ * lines_.Width());
  const NotesPage page_{layout_, column_width_, line_height_};
};

/// Asks which columns are wanted and calls `use` with the lines.
void WithChosenLines(CNoteChildFrame& window, const std::function<void(NoteLines)>& use) {
  CNotExp dialog(&window);
  if (!RunDialog(dialog)) return;
  NotesDictionary dictionary = MakeNotesDictionary();
  use({*window.notes(), dialog.columns, GetUserSet().settings.document.page_layout.time_size,
       window.view().tape().show_translations ? &dictionary : nullptr});
}

QString NameOf(const CNoteChildFrame& window) { return PathToQt(window.path().stem()); }

}  // namespace

CNotExp::CNotExp(QWidget* parent) : CDialogExt(dlg::kNotesOutput, parent) {
  SetCaptionIcon(cmd::kCreateAscii);
  Bind(kAbsolute, columns.absolute_timecodes);
  Bind(kRelative, columns.relative_timecodes);
  Bind(kTranslation, columns.translation);
}

bool DrawNotesPages(Paper& paper, NoteLines lines, const QString& name) {
  NotesPrinter printer(paper, lines);
  auto progress = StartProgress(cmd::kPrint, str::kProcessing);
  progress->SetRange(0, lines.count());
  while (printer.DrawPage(name)) {
    if (printer.IsDone()) return true;
    if (!progress->Advance(lines.done())) return false;
  }
  progress = nullptr;
  ShowAlert(str::kPrintError, Buttons::kOk, "The notes could not be read.");
  return false;
}

void ExportNotes(CNoteChildFrame& window) {
  if (!MayGoOut(window.path())) return;
  CFilePicker picker(CFilePicker::kSave, "txt", PathText(window.path().stem()), 0,
                     FindString(str::kPlainOrRichTextFilter), &window);
  picker.SetFolder("EXPORT");
  if (!RunDialog(picker)) return;
  const fs::path path = picker.GetFilePath();
  if (KindOfFile(FollowLinks(path)) == DocumentKind::kNotes) {
    ShowAlert(str::kExportOverNotes);
  } else if (ToUpperCase(picker.GetFileExtension()) == "RTF") {
    ExportNotesAsRtf(*window.notes(), path);
  } else {
    WithChosenLines(window, [&path](NoteLines lines) { ExportNotesAsText(lines, path); });
  }
}

void PrintNotes(CNoteChildFrame& window) {
  if (!MayGoOut(window.path())) return;
  WithChosenLines(window, [&window](NoteLines lines) {
    const auto paper = AskForPrinter(NameOf(window), &window);
    if (paper && DrawNotesPages(*paper, lines, NameOf(window))) FinishAndTell(*paper);
  });
}

void CreateNotesPdf(CNoteChildFrame& window) {
  if (!MayGoOut(window.path())) return;
  WithChosenLines(window, [&window](NoteLines lines) {
    const fs::path path =
        GetFolderFor(GetTranscriptOf(window.path()), "JOB") / window.path().stem().concat(".pdf");
    // The job's transcript may have a PDF with the same name.
    if (!ConfirmOverwrite(path)) return;
    PdfPaper paper(path);
    if (!DrawNotesPages(paper, lines, NameOf(window)) || !FinishAndTell(paper)) return;
    GetMainFrame()->SetStatusText(CNoteChildFrame::tr("Saved as %1").arg(PathToQt(path)));
  });
}

}  // namespace quorvex
