#pragma once

#include <QKeyEvent>

namespace quorvex {

/// A key event that is played by a macro or a stroke. It never forms a chord with keys that the
/// user is holding, and reaches its widget even if that doesn't have the keyboard.
class PlayedKeyEvent : public QKeyEvent {
 public:
  PlayedKeyEvent(Type type, QKeyCombination key, const QString& text, const QWidget& receiver)
      : QKeyEvent(type, key.key(), key.keyboardModifiers(), text), receiver_(&receiver) {}

  bool IsFor(const QWidget& widget) const { return &widget == receiver_; }

 private:
  const QWidget* receiver_;
};

}  // namespace quorvex
