#include "windows/kit/plain_mnemonics.h"

#include <QAbstractButton>
#include <QDialog>
#include <QKeyEvent>

namespace quorvex {
namespace {

class PlainMnemonics final : public QObject {
 public:
  explicit PlainMnemonics(QDialog& dialog) : QObject(&dialog), dialog_(dialog) {}

  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() != QEvent::KeyPress) return false;
    const QKeyCombination key = static_cast<QKeyEvent*>(event)->keyCombination();
    if (key.keyboardModifiers() != Qt::NoModifier) return false;
    if (!qobject_cast<QAbstractButton*>(dialog_.focusWidget())) return false;
    const QKeySequence with_alt(QKeyCombination(Qt::AltModifier, key.key()));
    for (auto* const button : dialog_.findChildren<QAbstractButton*>()) {
      if (!button->isVisible() || button->shortcut() != with_alt) continue;
      button->click();
      return true;
    }
    return false;
  }

 private:
  QDialog& dialog_;
};

}  // namespace

void TakePlainMnemonics(QDialog& dialog) { dialog.installEventFilter(new PlainMnemonics(dialog)); }

}  // namespace quorvex
