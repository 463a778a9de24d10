#include "windows/editor/page_box/text_box_dialog.h"

#include <QPainter>
#include <QPushButton>
#include <algorithm>

#include "dialog_ids/editor_bars.h"
#include "editor/page_box/box_style.h"
#include "string_ids/settings.h"

namespace quorvex {
namespace {

using namespace dlg::text_box_setup;

// Places on the sample's page, in units that only the sample uses.
constexpr QSize kPage(130, 190);
constexpr int kLeftX = 10;
constexpr int kRightX = 120;
constexpr int kTopY = 10;
constexpr int kHeaderY = 40;
constexpr int kFooterY = 150;
constexpr int kBottomY = 180;

void DrawSampleText(QPainter& painter) {
  constexpr int kTextX = 20;
  constexpr int kPitch = 20;
  constexpr int kLines = 5;
  QFont font = painter.font();
  font.setPixelSize(kPitch * 2 / 3);
  painter.setFont(font);
  const auto write = [&](int y, const QString& text) {
    painter.drawText(QRect(kTextX, y, kRightX - kTextX, kPitch), Qt::AlignVCenter, text);
  };
  write(kTopY + kPitch / 4, "Header");
  for (int i = 0; i < kLines; ++i) {
    write(kHeaderY + kPitch / 4 + i * kPitch, QString::number(i + 1) + "  Text");
  }
  write(kFooterY + kPitch / 4, "Footer");
}

}  // namespace

void CBoxSample::paintEvent(QPaintEvent*) {
  constexpr int kInward = 3;
  QPainter painter(this);
  const QSize size = kPage.scaled(this->size(), Qt::KeepAspectRatio);
  painter.setViewport({QPoint(width() - size.width(), height() - size.height()) / 2, size});
  painter.setWindow({{}, kPage});
  painter.fillRect(painter.window(), Qt::white);
  painter.setPen(QPen(Qt::black, 0));

  const auto draw = [&](int count, const QLine& line, const QPoint& inward) {
    for (int i = 0; i < count; ++i) painter.drawLine(line.translated(inward * i));
  };
  draw(lines.top, {kLeftX, kTopY, kRightX, kTopY}, {0, kInward});
  draw(lines.header, {kLeftX, kHeaderY, kRightX, kHeaderY}, {0, kInward});
  draw(lines.footer, {kLeftX, kFooterY, kRightX, kFooterY}, {0, -kInward});
  draw(lines.bottom, {kLeftX, kBottomY, kRightX, kBottomY}, {0, -kInward});
  const int from = !lines.top && lines.header ? kHeaderY : kTopY;
  const int to = !lines.bottom && lines.footer ? kFooterY : kBottomY;
  draw(lines.left, {kLeftX, from, kLeftX, to}, {kInward, 0});
  draw(lines.right, {kRightX, from, kRightX, to}, {-kInward, 0});
  DrawSampleText(painter);
}

CTextBoxDlg::CTextBoxDlg(QWidget* parent, const TextBoxLines& first)
    : CDialogExt(dlg::kTextBoxSetup, parent), sample_(new CBoxSample) {
  sample_->lines = first;
  SetCustomControl(kSample, sample_);
  const auto add_button = [this](int id, int& line) {
    Control<QPushButton>(id).setAutoDefault(false);  // Enter must press OK and not this button
    OnClick(id, [this, &line] {
      constexpr int kStyles = 3;  // a line has three styles: none, single, double
      line = (line + 1) % kStyles;
      SetNumber(kPresets, -1);
      sample_->update();
    });
  };
  add_button(kTop, sample_->lines.top);
  add_button(kHeader, sample_->lines.header);
  add_button(kLeft, sample_->lines.left);
  add_button(kRight, sample_->lines.right);
  add_button(kFooter, sample_->lines.footer);
  add_button(kBottom, sample_->lines.bottom);

  std::vector<AnyText> names;
  for (int id = str::kBoxNoBox; id <= str::kBoxBothBoxed; ++id)
    names.emplace_back(ResourceText(id));
  SetItems(kPresets, names);
  const auto preset = std::ranges::find(kBoxPresets, first);
  SetNumber(kPresets,
            preset == kBoxPresets.end() ? -1 : static_cast<int>(preset - kBoxPresets.begin()));
  OnUserChange(kPresets, [this] {
    if (const int row = GetNumber(kPresets); row >= 0) sample_->lines = kBoxPresets[row];
    sample_->update();
  });
  FocusControl(kPresets);
}

}  // namespace quorvex
