#include "windows/frame/status_pane_row.h"

#include <QEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QMouseEvent>
#include <algorithm>

#include "windows/frame/installation_memory.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

constexpr std::string_view kSection = "Quorvex";
constexpr std::string_view kPutAway = "PutAway";

}  // namespace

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

void StatusPaneRow::AddTroubleReport(TroubleReport report, bool can_be_put_away) {
  reports_.push_back({std::move(report), can_be_put_away});
  if (!can_be_put_away) return;
  const std::string kept = GetUserSet().profile.ReadText(kSection, kPutAway);
  put_away_ = Utf8ToQt(kept).split('\t', Qt::SkipEmptyParts);
}

void StatusPaneRow::mousePressEvent(QMouseEvent* event) {
  const bool is_meant = trouble_label_->geometry().contains(event->position().toPoint());
  if (is_meant && can_be_put_away_) KeepPutAway(put_away_ + trouble_.split('\n'));
}

void StatusPaneRow::KeepPutAway(const QStringList& lines) {
  if (lines == put_away_) return;
  put_away_ = lines;
  RememberForInstallation(kSection, kPutAway, lines.join('\t').toStdString());
}

void StatusPaneRow::ShowTrouble() {
  QStringList lines, put_away;
  can_be_put_away_ = true;
  for (const Report& report : reports_) {
    for (const QString& line : report.read().split('\n', Qt::SkipEmptyParts)) {
      const bool is_away = report.can_be_put_away && put_away_.contains(line);
      (is_away ? put_away : lines) << line;
      // Behind other trouble it may be cut off, and nobody has read it.
      can_be_put_away_ &= report.can_be_put_away;
    }
  }
  KeepPutAway(put_away);
  can_be_put_away_ &= !lines.isEmpty();
  const QString hint = can_be_put_away_ ? '\n' + tr("Click here if that can stay so.") : QString();
  trouble_ = lines.join('\n');
  // A long message is cut off, since it mustn't make the window wider. The tip has all of it.
  const int room = window()->width() * 3 / 5;
  trouble_label_->setText(fontMetrics().elidedText(lines.join("  |  "), Qt::ElideRight, room));
  trouble_label_->setToolTip(trouble_ + hint);
  trouble_label_->setVisible(!lines.isEmpty());
}

}  // namespace quorvex
