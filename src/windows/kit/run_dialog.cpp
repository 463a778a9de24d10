#include "windows/kit/run_dialog.h"

#include <QDialog>
#include <QPointer>

namespace quorvex {
namespace {

/// Without asking the dialog, whose own ways of ending may use what has just gone.
void Abandon(QDialog& dialog) {
  for (QDialog* inner : dialog.findChildren<QDialog*>()) inner->QDialog::done(QDialog::Rejected);
  dialog.QDialog::done(QDialog::Rejected);
  dialog.setParent(nullptr, dialog.windowFlags());
}

}  // namespace

bool RunDialog(QDialog& dialog) {
  // A widget says that it goes before it deletes its children. The connection stays, since the
  // caller may show progress or ask more while the dialog is still on its stack.
  QWidget* const parent = dialog.parentWidget();
  if (parent)
    QObject::connect(parent, &QObject::destroyed, &dialog, [&dialog] { Abandon(dialog); });
  return dialog.exec() == QDialog::Accepted && dialog.parentWidget() == parent;
}

}  // namespace quorvex
