#include "windows/editor/bars/paragraph_bar.h"

#include <QMouseEvent>
#include <QPainter>
#include <QToolTip>

#include "command_ids.h"
#include "document/model/paragraph_label.h"
#include "editor/blocks/marking.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

constexpr int kButtonSize = 16;
constexpr int kInset = 2;

}  // namespace

CPghBar::CPghBar(CEngChildFrame& window) : window_(window) {
  setAccessibleName("Paragraph bar");
  setFixedWidth(kButtonSize + 2 * kInset);
  connect(&window, &CEngChildFrame::PlaceChanged, this, [this] {
    if (isVisible() && FindButtons() != painted_) update();
  });
}

std::vector<CPghBar::Button> CPghBar::FindButtons() const {
  std::vector<Button> buttons;
  for (CEngView* view : window_.findChildren<CEngView*>()) {
    if (view->isVisible()) AddButtons(buttons, *view);
  }
  return buttons;
}

void CPghBar::AddButtons(std::vector<Button>& buttons, CEngView& view) const {
  const CEngDoc& document = view.edit().document();
  TextScreen& screen = view.screen();
  const int view_top = mapFromGlobal(view.viewport()->mapToGlobal(QPoint())).y();
  bool is_top_line = true;
  for (const Page& page : screen.pages()) {
    for (const PageLine& line : page.lines) {
      CParagraph* paragraph = document.GetParagraphById(line.start.paragraph);
      if (!paragraph || line.places.empty() || paragraph->IsPrintCommand()) continue;
      if (line.kind != LineKind::kText && !screen.scheme().dsp_prt_cmds) continue;
      if (!std::exchange(is_top_line, false) && !line.first) continue;
      const int foot = screen.ToPixels({0, page.top + line.area_bottom(), 1, 1}).top();
      if (foot > view.viewport()->height()) return;
      buttons.push_back({{kInset, view_top + foot - kButtonSize, kButtonSize, kButtonSize},
                         ToQt(GetFormatDefinition(document, *paragraph).name),
                         paragraph->GetId(),
                         &view});
    }
  }
}

void CPghBar::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  QFont font = painter.font();
  font.setPixelSize(kButtonSize - 2 * kInset);
  painter.setFont(font);
  painter.setBrush(palette().base());
  painted_ = FindButtons();
  for (const Button& button : painted_) {
    painter.setPen(palette().color(QPalette::Mid));
    painter.drawRect(button.area.adjusted(0, 0, -1, -1));
    painter.setPen(palette().color(QPalette::Text));
    painter.drawText(button.area, Qt::AlignCenter, button.format.left(1));
  }
}

bool CPghBar::event(QEvent* event) {
  if (event->type() != QEvent::ToolTip) return QWidget::event(event);
  const auto& help = *static_cast<QHelpEvent*>(event);
  for (const Button& button : painted_) {
    if (button.area.contains(help.pos())) {
      QToolTip::showText(help.globalPos(), button.format, this, button.area);
    }
  }
  return true;
}

void CPghBar::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  for (const Button& button : FindButtons()) {
    CDocHandle at(*window_.transcript());
    if (!button.area.contains(event->pos()) || !at.SetParagraphId(button.paragraph)) continue;
    at.SetBeforeParagraphStart();
    button.view->setFocus();
    ClickAt(button.view->edit(), at, false);
    if (CMainFrame* frame = GetMainFrame()) frame->router().Post(cmd::kParagraphFormat);
    return;
  }
}

}  // namespace quorvex
