#pragma once

#include <QWidget>

namespace quorvex {

/// The small handle above the scroll bar: dragged down it cuts the window in two.
class SplitGrip : public QWidget {
  Q_OBJECT

 public:
  explicit SplitGrip(QWidget* parent = nullptr);

 signals:
  /// At this height on the screen.
  void Dragged(int screen_y);
  void DoubleClicked();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
};

}  // namespace quorvex
