#pragma once

#include <QScrollArea>

namespace quorvex {

/// A scroll area whose preferred size is that of its content, so that it scrolls only when the
/// screen is too small.
class ContentArea : public QScrollArea {
 public:
  explicit ContentArea(QWidget* parent);
  QSize sizeHint() const override;
  QSize minimumSizeHint() const override { return {1, 1}; }

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
};

}  // namespace quorvex
