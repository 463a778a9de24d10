#include "windows/jobs/reports/auto_index_dialog.h"

#include <QKeyEvent>
#include <QLayout>
#include <QScrollBar>

#include "command_ids.h"
#include "dialog_ids/reports.h"
#include "document/model/paragraph_label.h"
#include "jobs/reports/inserted_index.h"
#include "jobs/reports/placed_index.h"
#include "string_ids/reports.h"
#include "windows/frame/main_frame.h"
#include "windows/jobs/reports/report_wizard.h"
#include "windows/kit/wait_cursor.h"

namespace quorvex {
namespace {

using namespace dlg::index_preview;

QAbstractSlider::SliderAction ScrollingOf(int key) {
  switch (key) {
    case Qt::Key_Up:
      return QAbstractSlider::SliderSingleStepSub;
    case Qt::Key_Down:
      return QAbstractSlider::SliderSingleStepAdd;
    case Qt::Key_PageUp:
      return QAbstractSlider::SliderPageStepSub;
    case Qt::Key_PageDown:
      return QAbstractSlider::SliderPageStepAdd;
    case Qt::Key_Home:
      return QAbstractSlider::SliderToMinimum;
    case Qt::Key_End:
      return QAbstractSlider::SliderToMaximum;
    default:
      return QAbstractSlider::SliderNoAction;
  }
}

/// The start of each line that the preview shows, which leaves out print commands.
std::vector<CDocHandle> ListShownLines(CEngDoc& document) {
  std::vector<CDocHandle> lines;
  CDocHandle at(document);
  do {
    if (CountsOnPage(document, at.GetParagraph())) lines.push_back(at);
  } while (at.MoveLine(true));
  return lines;
}

}  // namespace

CAutoIxDlg::CAutoIxDlg(IndexPreview& preview, QWidget* parent)
    : CDialogExt(dlg::kIndexPreview, parent),
      preview_(preview),
      sample_(preview.document(), str::kIndexPreviewTitle, TranscriptSample::Place::kEverywhere),
      bar_(new QScrollBar(Qt::Vertical)) {
  SetCaptionIcon(cmd::kIndex);
  SetCustomControl(kScroll, bar_);
  SetNumber(kPageCount, preview.page_count());
  OnUserChange(kPageCount, [this] {
    preview_.SetPageCount(GetNumber(kPageCount));
    ShowLines();
  });
  Control(kPageCount).installEventFilter(this);
  FocusControl(kPageCount);
  connect(bar_, &QScrollBar::valueChanged, &sample_, [this] { ShowLines(); });
  connect(&sample_, &TranscriptSample::Resized, &sample_, [this] { ShowLines(); });
  ShowLines();
}

void CAutoIxDlg::ShowLines() {
  const std::vector<CDocHandle> lines = ListShownLines(preview_.document());
  if (lines.empty()) return bar_->setEnabled(false);
  bar_->setMaximum(static_cast<int>(lines.size()) - 1);
  // A step is smaller than the window, since the margins between two pages take up some lines.
  bar_->setPageStep(std::max(sample_.view().screen().CountLines() * 2 / 3, 1));
  sample_.ScrollTo(lines[static_cast<std::size_t>(bar_->value())]);
}

void CAutoIxDlg::showEvent(QShowEvent* event) {
  CDialogExt::showEvent(event);
  move(GetMainFrame()->frameGeometry().right() - frameGeometry().width(), y());
  // The preview is moved to the left, out from under this dialog: the page numbers, which the user
  // is asked about, are at its right edge.
  sample_.layout()->setContentsMargins(0, 0, frameGeometry().width(), 0);
}

bool CAutoIxDlg::Scroll(const QKeyEvent& key) {
  const QAbstractSlider::SliderAction action = ScrollingOf(key.key());
  bar_->triggerAction(action);
  return action != QAbstractSlider::SliderNoAction;
}

void CAutoIxDlg::keyPressEvent(QKeyEvent* event) {
  if (!Scroll(*event)) CDialogExt::keyPressEvent(event);
}

bool CAutoIxDlg::eventFilter(QObject*, QEvent* event) {
  return event->type() == QEvent::KeyPress && Scroll(*static_cast<QKeyEvent*>(event));
}

void MakeAutomaticIndex(CEngView& view) {
  CWizMakeIndex wizard(view.edit().document(), &view);
  if (!RunDialog(wizard)) return;
  EditSession& edit = view.edit();
  OfferToRemoveIndex(edit, wizard.scope());
  IndexPreview preview = [&] {
    const WaitCursor wait;
    return IndexPreview(edit.document(), CollectPlacedIndex(edit.cursor, wizard.scope()));
  }();
  if (!RunDialog(CAutoIxDlg(preview, &view))) return;
  preview.InsertIndexText(edit);
}

}  // namespace quorvex
