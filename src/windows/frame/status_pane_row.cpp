#include "windows/frame/status_pane_row.h"

#include <QEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QMouseEvent>
#include <algorithm>

#include "windows/kit/style.h"

namespace quorvex {

StatusPaneRow::StatusPaneRow(QWidget* parent)
    : QWidget(parent), row_(new QHBoxLayout(this)), trouble_label_(new QLabel(this)) {
  row_->setContentsMargins(0, 0, Gap(*this), 0);
  row_->setSpacing(Gap(*this));
  trouble_label_->setObjectName("Trouble");
  trouble_label_->setTextFormat(Qt::PlainText);
  trouble_label_->setStyleSheet(
      "#Trouble { background: #b3261e; color: white; border-radius: 3px; padding: 0 6px; }");
  trouble_label_->hide();
  row_->addWidget(trouble_label_);
}

void StatusPaneRow::Add(StatusPaneSource source) {
  auto* label = new QLabel(this);
  if (source.place != StatusPane::kPlace) label->setAlignment(Qt::AlignCenter);
  KeepWhole({source, label});
  const auto next = std::ranges::find_if(
      panes_, [&source](const Pane& pane) { return pane.source.place > source.place; });
  row_->insertWidget(next == panes_.end() ? row_->count() : row_->indexOf(next->label), label);
  panes_.insert(next, {std::move(source), label});
}

/// Sets the least width of a pane. In a narrow window only the pane with the cursor's place is cut
/// off.
void StatusPaneRow::KeepWhole(const Pane& pane) {
  const bool gives_way = pane.source.place == StatusPane::kPlace;
  pane.label->setMinimumWidth(gives_way ? 1 : fontMetrics().horizontalAdvance(pane.source.widest));
}

void StatusPaneRow::changeEvent(QEvent* event) {
  QWidget::changeEvent(event);
  if (event->type() != QEvent::FontChange) return;
  for (const Pane& pane : panes_) KeepWhole(pane);
}

void StatusPaneRow::Refresh() {
  for (const Pane& pane : panes_) {
    const PaneState state = pane.source.read();
    pane.label->setText(state.text);
    pane.label->setEnabled(state.is_on);
    pane.label->setToolTip(state.tip.isEmpty() ? pane.source.tip : state.tip);
  }
  ShowTrouble();
}

void StatusPaneRow::mousePressEvent(QMouseEvent* event) {
  if (!trouble_label_->geometry().contains(event->position().toPoint())) return;
  for (Report& report : reports_) {
    if (report.can_be_put_away) report.put_away = report.read().split('\n', Qt::SkipEmptyParts);
  }
}

void StatusPaneRow::ShowTrouble() {
  QStringList lines;
  QString hint;
  for (Report& report : reports_) {
    const QStringList told = report.read().split('\n', Qt::SkipEmptyParts);
    report.put_away.removeIf([&told](const QString& line) { return !told.contains(line); });
    for (const QString& line : told) {
      if (report.put_away.contains(line)) continue;
      lines << line;
      if (report.can_be_put_away) hint = '\n' + tr("Click here if that can stay so.");
    }
  }
  trouble_ = lines.join('\n');
  // A long message is cut off, since it mustn't make the window wider. The tip has all of it.
  const int room = window()->width() * 3 / 5;
  trouble_label_->setText(fontMetrics().elidedText(lines.join("  |  "), Qt::ElideRight, room));
  trouble_label_->setToolTip(trouble_ + hint);
  trouble_label_->setVisible(!lines.isEmpty());
}

}  // namespace quorvex
