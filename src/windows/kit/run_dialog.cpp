#include "windows/kit/run_dialog.h"

#include <QApplication>
#include <QDialog>
#include <QPointer>
#include <chrono>
#include <utility>

namespace quorvex {
namespace {

/// Without asking the dialog, whose own ways of ending may use what has just gone.
void Abandon(QDialog& dialog) {
  for (QDialog* inner : dialog.findChildren<QDialog*>()) inner->QDialog::done(QDialog::Rejected);
  dialog.QDialog::done(QDialog::Rejected);
  dialog.setParent(nullptr, dialog.windowFlags());
}

/// When a dialog closes right behind its own message, the window manager hands the keyboard to the
/// dialog that is gone, and no window has it afterwards.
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
  // A widget says that it goes before it deletes its children. The connection stays, since the
  // caller may show progress or ask more while the dialog is still on its stack.
  QWidget* const parent = dialog.parentWidget();
  if (parent)
    QObject::connect(parent, &QObject::destroyed, &dialog, [&dialog] { Abandon(dialog); });
  const bool is_accepted = dialog.exec() == QDialog::Accepted;
  PassKeyboardOn(dialog.parentWidget());
  return is_accepted && dialog.parentWidget() == parent;
}

}  // namespace quorvex
