#include "windows/kit/template_control.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDateEdit>
#include <QGroupBox>
#include <QHeaderView>
#include <QKeyEvent>
#include <QKeySequenceEdit>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QRadioButton>
#include <QShortcutEvent>
#include <QSlider>
#include <QSpinBox>
#include <QTabWidget>
#include <QToolButton>
#include <QTreeWidget>
#include <QVBoxLayout>
#include <limits>

#include "core/resources.h"
#include "core/text/strings.h"
#include "windows/kit/calm_style.h"
#include "windows/kit/color_button.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/row_table.h"
#include "windows/kit/style.h"
#include "windows/kit/word_fields.h"

namespace quorvex {
namespace {

/// A button that is switched at once by its underlined letter. Qt does that a tenth of a second
/// later, and an Enter that is typed right after the letter would close the dialog without the
/// choice.
template <class Button>
class PromptSwitch final : public Button {
 public:
  using Button::Button;

 protected:
  bool event(QEvent* event) override {
    if (event->type() != QEvent::Shortcut || static_cast<QShortcutEvent*>(event)->isAmbiguous()) {
      return Button::event(event);
    }
    if (this->focusPolicy() & Qt::ClickFocus) this->setFocus();
    this->click();
    return true;
  }
};

bool Says(const DialogControl& control, std::string_view key) {
  return control.Option(key) == "yes";
}

QStringList ListOption(const DialogControl& control, std::string_view key) {
  const std::string_view items = control.Option(key);
  return items.empty() ? QStringList() : Utf8ToQt(items).split('|');
}

/// Reads a range such as "0-100" or "-5-5". Without one, all numbers from 0 are allowed.
template <class Number = int>
std::pair<Number, Number> Range(const DialogControl& control) {
  const QString range = Utf8ToQt(control.Option("range"));
  const qsizetype dash = range.indexOf('-', 1);
  if (dash < 0) return {0, std::numeric_limits<int>::max()};
  return {static_cast<Number>(range.left(dash).toDouble()),
          static_cast<Number>(range.mid(dash + 1).toDouble())};
}

/// A label that is wide enough for its text. An underlined letter isn't kerned with the next one,
/// which makes "Text" wider than QLabel calculates, and the last letter would be cut off.
class Label : public QLabel {
 public:
  using QLabel::QLabel;
  QSize sizeHint() const override { return Widened(QLabel::sizeHint()); }
  QSize minimumSizeHint() const override { return Widened(QLabel::minimumSizeHint()); }

 private:
  QSize Widened(const QSize& measured) const {
    const int half_letter = fontMetrics().averageCharWidth() / 2;
    return text().contains('&') ? measured + QSize(half_letter, 0) : measured;
  }
};

QLabel* MakeLabel(const DialogControl& control, QWidget* parent) {
  auto* label = new Label(parent);
  // Names and messages must not be taken for HTML.
  label->setTextFormat(Qt::PlainText);
  label->setWordWrap(Says(control, "wrap"));
  if (control.Option("align") == "center") label->setAlignment(Qt::AlignCenter);
  if (control.Option("text") == "quiet") {
    QPalette palette = label->palette();
    palette.setColor(QPalette::WindowText, QuietColor(palette));
    label->setPalette(palette);
  }
  return label;
}

/// A text field that ignores Alt with a letter. That is the key of another control, but if no
/// control has it, Qt would type the letter over the selected text.
template <class Field>
class TypingField : public Field {
 public:
  using Field::Field;

 protected:
  void keyPressEvent(QKeyEvent* event) override {
    const bool is_letter = !event->text().isEmpty() && event->text()[0].isPrint();
    if (is_letter && (event->modifiers() & ~Qt::ShiftModifier) == Qt::AltModifier) {
      event->ignore();
    } else {
      Field::keyPressEvent(event);
    }
  }
};

QLineEdit* MakeEdit(const DialogControl& control, QWidget* parent) {
  auto* edit = new TypingField<QLineEdit>(parent);
  edit->setReadOnly(Says(control, "readonly"));
  edit->setFrame(!edit->isReadOnly());  // a read-only field looks like plain text
  if (Says(control, "secret")) edit->setEchoMode(QLineEdit::Password);
  if (Says(control, "words")) MakeWordField(*edit);
  edit->setMaxLength(NumberOption(control, "most", edit->maxLength()));
  return edit;
}

/// In Qt 6.4, QPlainTextEdit crashes when the clipboard has no format at all, because it reads the
/// first one.
class Memo : public TypingField<QPlainTextEdit> {
 public:
  using TypingField::TypingField;

 protected:
  void insertFromMimeData(const QMimeData* source) override {
    if (!source->formats().isEmpty()) QPlainTextEdit::insertFromMimeData(source);
  }
};

QPlainTextEdit* MakeMemo(const DialogControl& control, QWidget* parent) {
  auto* memo = new Memo(parent);
  memo->setReadOnly(Says(control, "readonly"));
  memo->setTabChangesFocus(true);
  if (Says(control, "words")) MakeWordField(*memo);
  return memo;
}

QPushButton* MakeButton(const DialogControl& control, QWidget* parent) {
  auto* button = new QPushButton(parent);
  if (const std::string_view icon = control.Option("icon"); !icon.empty()) {
    button->setIcon(StyleIcon(icon));
  }
  button->setCheckable(Says(control, "toggle"));
  button->setProperty(kAside, true);
  if (Says(control, "default")) MakeDefault(*button);
  return button;
}

void SetSelection(QAbstractItemView* view, const DialogControl& control) {
  const std::string_view select = control.Option("select");
  view->setSelectionMode(select == "many"     ? QAbstractItemView::ExtendedSelection
                         : select == "toggle" ? QAbstractItemView::MultiSelection
                         : select == "none"   ? QAbstractItemView::NoSelection
                                              : QAbstractItemView::SingleSelection);
  view->setEditTriggers(QAbstractItemView::NoEditTriggers);
}

/// A list whose rows are found by typing their first letters. In a list where a click toggles a
/// row, QListWidget would also select each row that matches on the way, perhaps out of sight; here
/// typing only moves to it.
class SearchedList : public QListWidget {
 public:
  using QListWidget::QListWidget;

  void keyboardSearch(const QString& letters) override {
    const SelectionMode mode = selectionMode();
    if (mode == MultiSelection) setSelectionMode(NoSelection);
    QListWidget::keyboardSearch(letters);
    setSelectionMode(mode);
  }
};

QListWidget* MakeList(const DialogControl& control, QWidget* parent) {
  auto* list = new SearchedList(parent);
  SetSelection(list, control);
  list->setUniformItemSizes(true);
  list->setSortingEnabled(Says(control, "sorted"));
  list->addItems(ListOption(control, "items"));
  return list;
}

QTreeWidget* MakeTree(const DialogControl& control, QWidget* parent) {
  auto* tree = new QTreeWidget(parent);
  SetSelection(tree, control);
  tree->setUniformRowHeights(true);
  tree->setRootIsDecorated(control.kind == ControlKind::kTree);
  tree->setAllColumnsShowFocus(true);
  const QStringList columns = ListOption(control, "columns");
  tree->setHeaderHidden(columns.isEmpty());
  if (!columns.isEmpty()) tree->setHeaderLabels(columns);
  return tree;
}

RowTable* MakeListing(const DialogControl& control, QWidget* parent) {
  auto* table = new RowTable(parent);
  SetSelection(table, control);
  table->SetColumns(ListOption(control, "columns"));
  return table;
}

QComboBox* MakeChoice(const DialogControl& control, QWidget* parent) {
  auto* choice = new QComboBox(parent);
  choice->setEditable(control.kind == ControlKind::kCombo);
  choice->setInsertPolicy(QComboBox::NoInsert);
  choice->addItems(ListOption(control, "items"));
  if (Says(control, "words")) MakeWordField(*choice->lineEdit());
  return choice;
}

QSpinBox* MakeNumber(const DialogControl& control, QWidget* parent) {
  auto* number = new QSpinBox(parent);
  const auto [low, high] = Range(control);
  number->setRange(low, high);
  number->setSingleStep(NumberOption(control, "step", 1));
  number->setSuffix(Utf8ToQt(control.Option("unit")));
  return number;
}

QDoubleSpinBox* MakeDecimal(const DialogControl& control, QWidget* parent) {
  auto* number = new QDoubleSpinBox(parent);
  number->setDecimals(NumberOption(control, "digits", 2));
  const auto [low, high] = Range<double>(control);
  number->setRange(low, high);
  const std::string_view step = control.Option("step");
  number->setSingleStep(step.empty() ? 0.1 : Utf8ToQt(step).toDouble());
  number->setSuffix(Utf8ToQt(control.Option("unit")));
  return number;
}

QSlider* MakeSlider(const DialogControl& control, QWidget* parent) {
  auto* slider = new QSlider(Qt::Horizontal, parent);
  const auto [low, high] = Range(control);
  slider->setRange(low, high);
  slider->setPageStep(std::max(1, (high - low) / 10));
  return slider;
}

QWidget* MakeGroup(const DialogControl& control, QWidget* parent) {
  if (control.caption.empty()) return new QWidget(parent);
  auto* group = new QGroupBox(parent);
  group->setCheckable(Says(control, "toggle"));
  return group;
}

/// An empty widget that marks the place of a custom control, which the dialog provides.
QWidget* MakeCustom(QWidget* parent) {
  auto* place = new QWidget(parent);
  auto* layout = new QVBoxLayout(place);
  layout->setContentsMargins(0, 0, 0, 0);
  return place;
}

QWidget* MakeWidget(const DialogControl& control, QWidget* parent) {
  switch (control.kind) {
    case ControlKind::kLabel:
      return MakeLabel(control, parent);
    case ControlKind::kEdit:
      return MakeEdit(control, parent);
    case ControlKind::kMemo:
      return MakeMemo(control, parent);
    case ControlKind::kButton:
      return MakeButton(control, parent);
    case ControlKind::kCheck:
      return new PromptSwitch<QCheckBox>(parent);
    case ControlKind::kRadio:
      return new PromptSwitch<QRadioButton>(parent);
    case ControlKind::kGroup:
      return MakeGroup(control, parent);
    case ControlKind::kList:
      return MakeList(control, parent);
    case ControlKind::kTable:
    case ControlKind::kTree:
      return MakeTree(control, parent);
    case ControlKind::kListing:
      return MakeListing(control, parent);
    case ControlKind::kChoice:
    case ControlKind::kCombo:
      return MakeChoice(control, parent);
    case ControlKind::kNumber:
      return MakeNumber(control, parent);
    case ControlKind::kDecimal:
      return MakeDecimal(control, parent);
    case ControlKind::kColor:
      return new ColorButton(parent);
    case ControlKind::kSlider:
      return MakeSlider(control, parent);
    case ControlKind::kProgress:
      return new QProgressBar(parent);
    case ControlKind::kTabs:
      return new QTabWidget(parent);
    case ControlKind::kDate: {
      auto* date = new QDateEdit(parent);
      date->setCalendarPopup(true);
      return date;
    }
    case ControlKind::kKey:
      return new QKeySequenceEdit(parent);
    case ControlKind::kCustom:
      return MakeCustom(parent);
  }
  return new QWidget(parent);
}

void SetCaption(QWidget* widget, const QString& caption) {
  if (auto* label = dynamic_cast<QLabel*>(widget)) {
    label->setText(caption);
  } else if (auto* button = dynamic_cast<QAbstractButton*>(widget)) {
    button->setText(caption);
  } else if (auto* group = dynamic_cast<QGroupBox*>(widget)) {
    group->setTitle(caption);
  } else if (auto* edit = dynamic_cast<QLineEdit*>(widget)) {
    edit->setPlaceholderText(caption);
  }
}

}  // namespace

bool IsOneOf(ControlKind kind, std::initializer_list<ControlKind> kinds) {
  return std::ranges::find(kinds, kind) != kinds.end();
}

int NumberOption(const DialogControl& control, const char* key, int otherwise) {
  const std::string_view value = control.Option(key);
  return value.empty() ? otherwise : StringToInt(value);
}

QWidget* MakeControl(const DialogControl& control, QWidget* parent) {
  QWidget* widget = MakeWidget(control, parent);
  SetCaption(widget, Utf8ToQt(control.caption));
  if (const std::string_view tip = control.Option("tip"); !tip.empty()) {
    widget->setToolTip(Utf8ToQt(tip));
  }
  if (Says(control, "disabled")) widget->setEnabled(false);
  return widget;
}

}  // namespace quorvex
