#pragma once

#include <QKeyEvent>

namespace quorvex {

/// A key of a macro or a stroke. It is no part of a chord with keys that the user holds, and goes
/// to its widget also while that lacks the keyboard.
class PlayedKeyEvent : public QKeyEvent {
 public:
  PlayedKeyEvent(Type type, QKeyCombination key, const QString& text, const QWidget& receiver)
      : QKeyEvent(type, key.key(), key.keyboardModifiers(), text), receiver_(&receiver) {}

  bool IsFor(const QWidget& widget) const { return &widget == receiver_; }

 private:
  const QWidget* receiver_;
};

}  // namespace quorvex
