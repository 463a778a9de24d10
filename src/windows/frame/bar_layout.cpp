#include "windows/frame/bar_layout.h"

#include <QBoxLayout>

namespace quorvex {

BarLayout::BarLayout(QWidget* view) : row_(new QHBoxLayout(this)), column_(new QVBoxLayout) {
  row_->setContentsMargins(0, 0, 0, 0);
  row_->setSpacing(0);
  row_->addLayout(column_, 1);
  column_->addWidget(view, 1);
  setFocusProxy(view);
}

void BarLayout::Add(const WindowBar& bar, QWidget* widget) {
  constexpr int kAtTheEnd = -1;
  const bool is_beside = bar.edge == Qt::LeftEdge || bar.edge == Qt::RightEdge;
  const bool is_before = bar.edge == Qt::LeftEdge || bar.edge == Qt::TopEdge;
  (is_beside ? row_ : column_)->insertWidget(is_before ? 0 : kAtTheEnd, widget);
  bars_.push_back({bar, widget});
}

void BarLayout::ShowAsSet(bool full_screen) {
  for (const auto& [bar, widget] : bars_) {
    const bool is_wanted = !bar.setting || bar.setting();
    if (widget) widget->setVisible(is_wanted && !(full_screen && bar.hides_in_full_screen));
  }
}

void BarLayout::DeleteBars() {
  for (const Shown& shown : std::exchange(bars_, {})) delete shown.widget;
}

}  // namespace quorvex
