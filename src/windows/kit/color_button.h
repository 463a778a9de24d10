#pragma once

#include <QPushButton>

#include "settings/values/color_scheme.h"

namespace quorvex {

/// A button that shows a colour and lets the user choose another.
class ColorButton : public QPushButton {
  Q_OBJECT

 public:
  explicit ColorButton(QWidget* parent = nullptr);

  Color color() const { return color_; }
  void SetColor(Color color);

 signals:
  void ColorChanged();

 private:
  void Choose();
  void ShowSample();

  Color color_ = 0;
};

}  // namespace quorvex
