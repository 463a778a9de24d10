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
#include <algorithm>

#include "windows/kit/color_button.h"

namespace quorvex {
namespace {

/// In a label, "&" would underline the next letter as the key that leads to the field. A "&" that
/// belongs to the text must be doubled.
QString WithoutMnemonics(QString text) { return text.replace('&', "&&"); }

/// Switches on the button with this index. If there is none, all buttons of the set are switched
/// off.
void ChooseRadio(QButtonGroup& set, int index) {
  if (QAbstractButton* chosen = set.button(index)) return chosen->setChecked(true);
  set.setExclusive(false);
  if (QAbstractButton* old = set.checkedButton()) old->setChecked(false);
  set.setExclusive(true);
}

}  // namespace

QString ControlText(const QWidget& control) {
  if (const auto* edit = dynamic_cast<const QLineEdit*>(&control)) return edit->text();
  if (const auto* memo = dynamic_cast<const QPlainTextEdit*>(&control)) return memo->toPlainText();
  if (const auto* choice = dynamic_cast<const QComboBox*>(&control)) return choice->currentText();
  if (const auto* label = dynamic_cast<const QLabel*>(&control)) return label->text();
  if (const auto* button = dynamic_cast<const QAbstractButton*>(&control)) return button->text();
  if (const auto* number = dynamic_cast<const QSpinBox*>(&control)) return number->cleanText();
  if (const auto* number = dynamic_cast<const QDoubleSpinBox*>(&control))
    return number->cleanText();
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

bool TakesTyping(const QWidget& control) {
  if (const auto* edit = dynamic_cast<const QLineEdit*>(&control)) return !edit->isReadOnly();
  if (const auto* memo = dynamic_cast<const QPlainTextEdit*>(&control)) return !memo->isReadOnly();
  const auto* choice = dynamic_cast<const QComboBox*>(&control);
  return choice && choice->isEditable();
}

int ControlNumber(const QWidget& control) {
  if (const auto* button = dynamic_cast<const ColorButton*>(&control)) {
    return static_cast<int>(button->color());
  }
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
  if (const auto* view = dynamic_cast<const QAbstractItemView*>(&control))
    return view->currentIndex().row();
  return ControlText(control).toInt();
}

void SetControlNumber(QWidget& control, int number) {
  if (auto* radio = dynamic_cast<QRadioButton*>(&control); radio && radio->group()) {
    ChooseRadio(*radio->group(), number);
  } else if (auto* sample = dynamic_cast<ColorButton*>(&control)) {
    sample->SetColor(static_cast<Color>(number));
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
  } else if (auto* view = dynamic_cast<QAbstractItemView*>(&control)) {
    view->selectionModel()->setCurrentIndex(
        view->model()->index(number, 0),
        QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
  } else {
    SetControlText(control, QString::number(number));
  }
}

void SetControlItems(QWidget& control, const QStringList& rows) {
  if (auto* choice = dynamic_cast<QComboBox*>(&control)) {
    choice->clear();
    choice->addItems(rows);
  } else if (auto* list = dynamic_cast<QListWidget*>(&control)) {
    list->clear();
    list->addItems(rows);
  }
}

std::vector<int> SelectedRows(const QWidget& control) {
  std::vector<int> rows;
  const auto* view = dynamic_cast<const QAbstractItemView*>(&control);
  if (!view) return rows;
  // Goes through ranges of rows: asking for each row takes seconds when a large table is all
  // selected.
  for (const QItemSelectionRange& range : view->selectionModel()->selection()) {
    for (int row = range.top(); row <= range.bottom(); ++row) rows.push_back(row);
  }
  std::ranges::sort(rows);
  rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
  return rows;
}

void SelectRows(QWidget& control, const std::vector<int>& rows) {
  const auto* view = dynamic_cast<QAbstractItemView*>(&control);
  if (!view) return;
  const QAbstractItemModel& model = *view->model();
  QItemSelection selection;
  for (std::size_t first = 0, last = 0; first < rows.size(); first = ++last) {
    while (last + 1 < rows.size() && rows[last + 1] == rows[last] + 1) ++last;
    selection.select(
        model.index(rows[first], 0),
        model.index(std::min(rows[last], model.rowCount() - 1), model.columnCount() - 1));
  }
  view->selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
}

void WhenControlChanges(QWidget& control, QObject& listener, std::function<void()> action) {
  const auto connect = [&](auto* widget, auto signal) {
    QObject::connect(widget, signal, &listener, [action](auto&&...) { action(); });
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
    // Each choice reports two buttons, one that goes off and one that goes on. Only the second
    // counts.
    QObject::connect(radio->group(), &QButtonGroup::idToggled, &listener,
                     [action](int, bool is_on) {
                       if (is_on) action();
                     });
  } else if (auto* sample = dynamic_cast<ColorButton*>(&control)) {
    connect(sample, &ColorButton::ColorChanged);
  } else if (auto* decimal = dynamic_cast<QDoubleSpinBox*>(&control)) {
    connect(decimal, &QDoubleSpinBox::valueChanged);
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
  } else if (auto* view = dynamic_cast<QAbstractItemView*>(&control)) {
    // Both signals are needed: the selection changes before the current row does, and can also
    // change alone.
    connect(view->selectionModel(), &QItemSelectionModel::selectionChanged);
    connect(view->selectionModel(), &QItemSelectionModel::currentRowChanged);
  }
}

}  // namespace quorvex
