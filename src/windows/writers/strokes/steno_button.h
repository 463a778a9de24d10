#pragma once

#include <QAbstractButton>

#include "writers/strokes/keyboard_keys.h"

namespace quorvex {

/// One key of the on-screen steno keyboard. Its text is the key's letter.
class CStenoButton : public QAbstractButton {
 public:
  explicit CStenoButton(QWidget* parent);

  /// Sets the key's colour, from 0 for black to 255 for white, and its state.
  void SetLook(int shade, KeyState state);
  KeyState state() const { return state_; }

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  void DrawItem(QPainter& painter) const;
  QPen Outline() const;

  int shade_ = 0;
  KeyState state_ = KeyState::kUp;
};

}  // namespace quorvex
