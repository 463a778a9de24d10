#pragma once

#include <QComboBox>

#include "settings/values/color_scheme.h"

namespace quorvex {

/// The kinds of text that have colours, by ColorNumber, each shown in its own.
class CColorCombo : public QComboBox {
 public:
  /// The scheme is read whenever the box is painted: call `update` after a change.
  explicit CColorCombo(const ColorScheme& scheme, QWidget* parent = nullptr);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  class Rows;

  void PaintRow(QPainter& painter, const QRect& place, int row) const;

  const ColorScheme& scheme_;
};

}  // namespace quorvex
