#include "windows/kit/run_dialog.h"

#include <QApplication>
#include <QDialog>
#include <QPointer>
#include <chrono>
#include <utility>

namespace quorvex {
namespace {

/// Ends a dialog as cancelled, without calling its own `done`, which might use objects that have
/// just been destroyed.
void Abandon(QDialog& dialog) {
  for (QDialog* inner : dialog.findChildren<QDialog*>()) inner->QDialog::done(QDialog::Rejected);
  dialog.QDialog::done(QDialog::Rejected);
  dialog.setParent(nullptr, dialog.windowFlags());
}

/// If a dialog closes directly after a message of its own, the window manager may give the keyboard
/// to the closed dialog, and then no window has it. This gives it to the right window.
void PassKeyboardOn(QWidget* parent) {
  constexpr std::chrono::seconds kRightBehind{1};
  static std::chrono::steady_clock::time_point last_closed;
  const auto now = std::chrono::steady_clock::now();
  if (now - std::exchange(last_closed, now) > kRightBehind) return;
  QWidget* const modal = QApplication::activeModalWidget();
  if (QWidget* const next = modal ? modal : parent) next->activateWindow();
}

}  // namespace

bool RunDialog(QDialog& dialog) {
  // `destroyed` is emitted before a widget deletes its children, so the dialog can still be saved.
  // The connection stays after `exec`, since the caller may show progress or ask more while the
  // dialog is still on its stack.
  QWidget* const parent = dialog.parentWidget();
  if (parent)
    QObject::connect(parent, &QObject::destroyed, &dialog, [&dialog] { Abandon(dialog); });
  const bool is_accepted = dialog.exec() == QDialog::Accepted;
  PassKeyboardOn(dialog.parentWidget());
  return is_accepted && dialog.parentWidget() == parent;
}

}  // namespace quorvex
