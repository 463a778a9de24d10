#include "windows/kit/word_fields.h"

#include <QAction>
#include <QContextMenuEvent>
#include <QCoreApplication>
#include <QLineEdit>

#include "windows/kit/style.h"

namespace quorvex {
namespace {

constexpr char kHoldsRules[] = "holdsRules";

std::function<void(QWidget&)> add_word_services;

/// Adds a small button to the end of the field that opens the field's menu, which would be hard to
/// find otherwise.
void AddMenuButton(QLineEdit* edit) {
  QAction* button = edit->addAction(StyleIcon("edit-menu"), QLineEdit::TrailingPosition);
  QObject::connect(button, &QAction::triggered, edit, [edit] {
    edit->setFocus();
    const QPoint corner = edit->rect().bottomRight();
    QCoreApplication::postEvent(edit, new QContextMenuEvent(QContextMenuEvent::Keyboard, corner,
                                                            edit->mapToGlobal(corner)));
  });
}

}  // namespace

void SetWordServices(std::function<void(QWidget& field)> add_to) {
  add_word_services = std::move(add_to);
}

void MakeWordField(QWidget& field) {
  if (auto* edit = dynamic_cast<QLineEdit*>(&field)) AddMenuButton(edit);
  if (add_word_services) add_word_services(field);
}

void MarkAsHoldingRules(QWidget& window) { window.setProperty(kHoldsRules, true); }

bool HoldsRules(const QWidget& field) {
  for (const QWidget* around = &field; around != nullptr; around = around->parentWidget()) {
    if (around->property(kHoldsRules).toBool()) return true;
  }
  return false;
}

}  // namespace quorvex
