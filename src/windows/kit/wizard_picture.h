#pragma once

#include <QWidget>

namespace quorvex {

/// The picture beside the pages of a wizard: the keys of a steno writer.
class WizardPicture : public QWidget {
 public:
  using QWidget::QWidget;
  QSize sizeHint() const override;

 protected:
  void paintEvent(QPaintEvent* event) override;
};

}  // namespace quorvex
