#pragma once

#include <QAbstractButton>
#include <QApplication>
#include <QDialog>
#include <QKeyEvent>
#include <QTimer>
#include <functional>

#include <gtest/gtest.h>

#include "settings/user_set.h"

namespace quorvex {

// Functions that play the user of a dialog.

/// Calls `act` once the next modal dialog has opened. `act` has to close that dialog.
inline void WhenOpen(std::function<void(QDialog&)> act) {
  QTimer::singleShot(0, qApp, [act] {
    QApplication::processEvents();  // gives it the keyboard focus
    if (auto* dialog = dynamic_cast<QDialog*>(QApplication::activeModalWidget())) act(*dialog);
  });
}

inline void PressKey(QWidget* widget, Qt::Key key, Qt::KeyboardModifiers modifiers = {},
                     const QString& text = {}) {
  for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
    QKeyEvent event(type, key, modifiers, text);
    QApplication::sendEvent(widget, &event);
  }
}

inline void TypeText(QWidget* widget, const QString& text) {
  for (const QChar& character : text) {
    PressKey(widget, static_cast<Qt::Key>(character.toUpper().unicode()), {}, character);
  }
}

/// Presses the visible button with this text, which includes its "&".
inline void Press(QDialog& dialog, const QString& text) {
  for (auto* button : dialog.findChildren<QAbstractButton*>()) {
    if (button->isVisible() && button->text() == text) return button->click();
  }
  ADD_FAILURE() << "There is no button " << text.toStdString();
  dialog.reject();
}

/// A new user's settings, which belong to one test alone.
struct FreshUser {
  CUserSet user;
  UserSetReplacement use{user};
};

}  // namespace quorvex
