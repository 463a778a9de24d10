#include "windows/lessons/score_dialog.h"

#include <QLabel>
#include <QPainter>

#include "command_ids.h"
#include "core/text/strings.h"
#include "dialog_ids/lessons.h"
#include "lessons/scoring/score_printout.h"
#include "settings/user_set.h"
#include "string_ids/editor.h"
#include "windows/layout/print/printer.h"

namespace quorvex {

using namespace dlg::lesson_score;

namespace {

constexpr int kTopMargin = kTwipsPerInch / 2;
constexpr int kRightMargin = 400;

QFont PrintFont() {
  constexpr int kTwelvePoints = 240;
  QFont font("Courier New");
  font.setStyleHint(QFont::Monospace);
  font.setPixelSize(kTwelvePoints);
  return font;
}

/// The heading of a printed page. The lesson's name is a path, whose beginning is cut off if the
/// line is too long.
QString Heading(const QString& lesson, int page, const QFontMetrics& metrics, int width) {
  const QString before =
      "Lesson Results for " + NameToQt(GetUserSet().settings.general.user_name) + ", ";
  const QString after = ResourceText(str::kStatusPage) + QString::number(page);
  const int room = width - metrics.horizontalAdvance(before + after);
  return before + metrics.elidedText(lesson, Qt::ElideLeft, room) + after;
}

}  // namespace

CScoreDlg::CScoreDlg(const LessonScore& score, int total_words, QString lesson_name,
                     QWidget* parent)
    : CDialogExt(dlg::kLessonScore, parent), lesson_name_(std::move(lesson_name)) {
  const std::pair<int, std::string> values[] = {
      {kCorrectStrokes, IntToString(score.correctStrokes)},
      {kIncorrectStrokes, IntToString(score.incorrectStrokes)},
      {kCorrectWords, IntToString(score.correctWords)},
      {kTotalWords, IntToString(total_words)},
      {kAccuracy, score.accuracy},
      {kDeletedStrokes, IntToString(score.deletedStrokes)},
      {kRepeatedEntries, IntToString(score.repeatedEntries)},
      {kSkippedEntries, IntToString(score.skippedEntries)},
      {kJumpsForward, IntToString(score.jumpsForward)},
      {kJumpsBackward, IntToString(score.jumpsBackward)},
      {kUserWpm, IntToString(score.userWpm)},
      {kCorrectWpm, IntToString(score.correctWpm)},
  };
  for (const auto& [control, text] : values) {
    SetText(control, text);
    values_.push_back(control);
  }
  SetCaptionIcon(cmd::kJobReport);
  OnClick(kPrint, [this] { Print(); });
  FocusControl(kOk);
}

QStringList CScoreDlg::GetLines() const {
  const QList<QLabel*> labels = findChildren<QLabel*>();
  QStringList lines;
  for (const int control : values_) {
    const auto label = std::ranges::find(labels, &Control(control), &QLabel::buddy);
    if (label != labels.end()) lines << (*label)->text() + ' ' + ToQt(GetText(control));
  }
  return lines;
}

void CScoreDlg::Print() {
  const std::unique_ptr<Paper> paper = AskForPrinter(lesson_name_, this);
  if (!paper) return;
  PrintOn(*paper);
  FinishAndTell(*paper);
}

void CScoreDlg::PrintOn(Paper& paper) const {
  PageLayout page = GetUserSet().settings.document.page_layout;
  page.page_length = std::min(page.page_length, paper.size().height());
  page.page_width = std::min(page.page_width, paper.size().width());
  const QFontMetrics metrics(PrintFont());
  const int top = kTopMargin + metrics.ascent();
  const QStringList lines = GetLines();
  const std::vector<ScoreLinePlace> places = PlaceScoreLines(
      static_cast<int>(lines.size()), metrics.horizontalAdvance("Total Words in Lesson = xxxxxxx"),
      metrics.height(), page);

  QPainter* painter = nullptr;
  for (int i = 0; i < lines.size(); ++i) {
    if (places[i].page == paper.page_count()) {
      painter = &paper.NewPage();
      painter->setFont(PrintFont());
      painter->drawText(page.left_offset, top,
                        Heading(lesson_name_, paper.page_count(), metrics,
                                page.page_width - page.left_offset - kRightMargin));
    }
    painter->drawText(places[i].x, top + places[i].y, lines[i]);
  }
}

}  // namespace quorvex
