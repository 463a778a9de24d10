#pragma once

#include <QComboBox>

#include "settings/values/color_scheme.h"

namespace quorvex {

/// A list of the kinds of text that have colours (ColorNumber). Each is shown in its own colours.
class CColorCombo : public QComboBox {
 public:
  /// `scheme` is read whenever the box is painted, so call `update` after changing it.
  explicit CColorCombo(const ColorScheme& scheme, QWidget* parent = nullptr);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  class Rows;

  void PaintRow(QPainter& painter, const QRect& place, int row) const;

  const ColorScheme& scheme_;
};

}  // namespace quorvex
