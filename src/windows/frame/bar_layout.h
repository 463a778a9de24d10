#pragma once

#include <QPointer>
#include <QWidget>
#include <vector>

#include "windows/frame/window_bar.h"

class QBoxLayout;

namespace quorvex {

/// A view with its bars around it. The bars above and below it are as wide as the view.
class BarLayout : public QWidget {
 public:
  explicit BarLayout(QWidget* view);

  void Add(const WindowBar& bar, QWidget* widget);
  void ShowAsSet(bool full_screen);
  void DeleteBars();

 private:
  struct Shown {
    WindowBar bar;
    QPointer<QWidget> widget;
  };

  QBoxLayout* row_;
  QBoxLayout* column_;
  std::vector<Shown> bars_;
};

}  // namespace quorvex
