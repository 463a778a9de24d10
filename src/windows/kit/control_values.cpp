#include "windows/kit/control_values.h"

#include <QAbstractButton>
#include <QAbstractSlider>
#include <QButtonGroup>
#include <QComboBox>
#include <QDateEdit>
#include <QGroupBox>
#include <QKeySequenceEdit>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QRadioButton>
#include <QSpinBox>
#include <QTabWidget>
#include <QTreeWidget>

namespace quorvex {
namespace {

/// A "&" of a label underlines the key that leads to its field; one that belongs to the text is
/// doubled.
QString WithoutMnemonics(QString text) { return text.replace('&', "&&"); }

}  // namespace

QString ControlText(const QWidget& control) {
  if (const auto* edit = dynamic_cast<const QLineEdit*>(&control)) return edit->text();
  if (const auto* memo = dynamic_cast<const QPlainTextEdit*>(&control)) return memo->toPlainText();
  if (const auto* choice = dynamic_cast<const QComboBox*>(&control)) return choice->currentText();
  if (const auto* label = dynamic_cast<const QLabel*>(&control)) return label->text();
  if (const auto* button = dynamic_cast<const QAbstractButton*>(&control)) return button->text();
  if (const auto* number = dynamic_cast<const QSpinBox*>(&control)) return number->cleanText();
  if (const auto* date = dynamic_cast<const QDateTimeEdit*>(&control)) return date->text();
  if (const auto* group = dynamic_cast<const QGroupBox*>(&control)) return group->title();
  if (const auto* list = dynamic_cast<const QListWidget*>(&control)) {
    return list->currentItem() ? list->currentItem()->text() : QString();
  }
  return {};
}

void SetControlText(QWidget& control, const QString& text) {
  if (auto* edit = dynamic_cast<QLineEdit*>(&control)) {
    edit->setText(text);
  } else if (auto* memo = dynamic_cast<QPlainTextEdit*>(&control)) {
    memo->setPlainText(text);
  } else if (auto* choice = dynamic_cast<QComboBox*>(&control)) {
    const int row = choice->findText(text);
    if (row >= 0 || !choice->isEditable()) {
      choice->setCurrentIndex(row);
    } else {
      choice->setEditText(text);
    }
  } else if (auto* label = dynamic_cast<QLabel*>(&control)) {
    label->setText(label->buddy() ? WithoutMnemonics(text) : text);
  } else if (auto* button = dynamic_cast<QAbstractButton*>(&control)) {
    button->setText(text);
  } else if (auto* number = dynamic_cast<QSpinBox*>(&control)) {
    number->setValue(text.toInt());
  } else if (auto* group = dynamic_cast<QGroupBox*>(&control)) {
    group->setTitle(text);
  } else if (auto* list = dynamic_cast<QListWidget*>(&control)) {
    const auto found = list->findItems(text, Qt::MatchExactly);
    list->setCurrentItem(found.isEmpty() ? nullptr : found.front());
  }
}

int ControlNumber(const QWidget& control) {
  if (const auto* radio = dynamic_cast<const QRadioButton*>(&control)) {
    return radio->group() ? radio->group()->checkedId() : radio->isChecked();
  }
  if (const auto* button = dynamic_cast<const QAbstractButton*>(&control)) {
    return button->isChecked();
  }
  if (const auto* number = dynamic_cast<const QSpinBox*>(&control)) return number->value();
  if (const auto* slider = dynamic_cast<const QAbstractSlider*>(&control)) return slider->value();
  if (const auto* choice = dynamic_cast<const QComboBox*>(&control)) return choice->currentIndex();
  if (const auto* bar = dynamic_cast<const QProgressBar*>(&control)) return bar->value();
  if (const auto* tabs = dynamic_cast<const QTabWidget*>(&control)) return tabs->currentIndex();
  if (const auto* group = dynamic_cast<const QGroupBox*>(&control)) return group->isChecked();
  if (const auto* list = dynamic_cast<const QListWidget*>(&control)) return list->currentRow();
  if (const auto* table = dynamic_cast<const QTreeWidget*>(&control)) {
    return table->currentItem() ? table->indexOfTopLevelItem(table->currentItem()) : -1;
  }
  return ControlText(control).toInt();
}

void SetControlNumber(QWidget& control, int number) {
  if (auto* radio = dynamic_cast<QRadioButton*>(&control); radio && radio->group()) {
    if (auto* chosen = radio->group()->button(number)) chosen->setChecked(true);
  } else if (auto* button = dynamic_cast<QAbstractButton*>(&control)) {
    button->setChecked(number != 0);
  } else if (auto* spin = dynamic_cast<QSpinBox*>(&control)) {
    spin->setValue(number);
  } else if (auto* slider = dynamic_cast<QAbstractSlider*>(&control)) {
    slider->setValue(number);
  } else if (auto* choice = dynamic_cast<QComboBox*>(&control)) {
    choice->setCurrentIndex(number);
  } else if (auto* bar = dynamic_cast<QProgressBar*>(&control)) {
    bar->setValue(number);
  } else if (auto* tabs = dynamic_cast<QTabWidget*>(&control)) {
    tabs->setCurrentIndex(number);
  } else if (auto* group = dynamic_cast<QGroupBox*>(&control)) {
    group->setChecked(number != 0);
  } else if (auto* list = dynamic_cast<QListWidget*>(&control)) {
    list->setCurrentRow(number);
  } else if (auto* table = dynamic_cast<QTreeWidget*>(&control)) {
    table->setCurrentItem(table->topLevelItem(number));
  } else {
    SetControlText(control, QString::number(number));
  }
}

void SetControlItems(QWidget& control, const std::vector<QString>& items) {
  const QStringList rows(items.begin(), items.end());
  if (auto* choice = dynamic_cast<QComboBox*>(&control)) {
    choice->clear();
    choice->addItems(rows);
  } else if (auto* list = dynamic_cast<QListWidget*>(&control)) {
    list->clear();
    list->addItems(rows);
  }
}

void WhenControlChanges(QWidget& control, std::function<void()> action) {
  const auto connect = [&](auto* widget, auto signal) {
    QObject::connect(widget, signal, widget, [action](auto&&...) { action(); });
  };
  if (auto* edit = dynamic_cast<QLineEdit*>(&control)) {
    connect(edit, &QLineEdit::textChanged);
  } else if (auto* memo = dynamic_cast<QPlainTextEdit*>(&control)) {
    connect(memo, &QPlainTextEdit::textChanged);
  } else if (auto* choice = dynamic_cast<QComboBox*>(&control)) {
    if (choice->isEditable()) {
      connect(choice, &QComboBox::editTextChanged);
    } else {
      connect(choice, &QComboBox::currentIndexChanged);
    }
  } else if (auto* radio = dynamic_cast<QRadioButton*>(&control); radio && radio->group()) {
    // Each choice switches two buttons; the one that goes on tells.
    QObject::connect(radio->group(), &QButtonGroup::idToggled, radio, [action](int, bool is_on) {
      if (is_on) action();
    });
  } else if (auto* button = dynamic_cast<QAbstractButton*>(&control)) {
    connect(button, &QAbstractButton::toggled);
  } else if (auto* spin = dynamic_cast<QSpinBox*>(&control)) {
    connect(spin, &QSpinBox::valueChanged);
  } else if (auto* slider = dynamic_cast<QAbstractSlider*>(&control)) {
    connect(slider, &QAbstractSlider::valueChanged);
  } else if (auto* date = dynamic_cast<QDateTimeEdit*>(&control)) {
    connect(date, &QDateTimeEdit::dateTimeChanged);
  } else if (auto* tabs = dynamic_cast<QTabWidget*>(&control)) {
    connect(tabs, &QTabWidget::currentChanged);
  } else if (auto* group = dynamic_cast<QGroupBox*>(&control)) {
    connect(group, &QGroupBox::toggled);
  } else if (auto* keys = dynamic_cast<QKeySequenceEdit*>(&control)) {
    connect(keys, &QKeySequenceEdit::keySequenceChanged);
  } else if (auto* list = dynamic_cast<QListWidget*>(&control)) {
    connect(list, &QListWidget::itemSelectionChanged);
  } else if (auto* table = dynamic_cast<QTreeWidget*>(&control)) {
    connect(table, &QTreeWidget::itemSelectionChanged);
  }
}

}  // namespace quorvex
