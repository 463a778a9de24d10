#pragma once

#include <QWidget>

namespace quorvex {

/// The small handle at the start of a scroll bar. Dragging it splits the window in two.
class SplitGrip : public QWidget {
  Q_OBJECT

 public:
  explicit SplitGrip(QWidget* parent = nullptr, Qt::Orientation bar = Qt::Vertical);

 signals:
  /// The handle was dragged to this vertical place on the screen, or horizontal place for a
  /// horizontal bar.
  void Dragged(int screen_place);
  void DoubleClicked();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;

 private:
  bool is_vertical_;
};

}  // namespace quorvex
