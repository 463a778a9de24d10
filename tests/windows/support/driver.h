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

// Plays the user of a dialog.

/// What the user does once the next modal dialog has opened. It has to end that dialog.
inline void WhenOpen(std::function<void(QDialog&)> act) {
  QTimer::singleShot(0, qApp, [act] {
    QApplication::processEvents();  // it gets the keyboard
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

/// Presses the visible button with this text, "&" and all.
inline void Press(QDialog& dialog, const QString& text) {
  for (auto* button : dialog.findChildren<QAbstractButton*>()) {
    if (button->isVisible() && button->text() == text) return button->click();
  }
  ADD_FAILURE() << "There is no button " << text.toStdString();
  dialog.reject();
}

/// Settings that nobody else sees and that end with the test.
struct FreshUser {
  CUserSet user;
  UserSetReplacement use{user};
};

}  // namespace quorvex
