#include "windows/support/dialog_check.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QImage>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QScrollBar>
#include <QSlider>
#include <QTabBar>
#include <QTabWidget>

#include "windows/kit/content_area.h"
#include "windows/kit/dialog_sheet.h"

namespace quorvex {
namespace {

template <class... Kinds>
bool IsAnyOf(const QWidget* widget) {
  return (dynamic_cast<const Kinds*>(widget) || ...);
}

/// The visible controls, but not the widgets that other controls are made of.
std::vector<QWidget*> VisibleControls(const QDialog& dialog) {
  std::vector<QWidget*> controls;
  for (QWidget* widget : dialog.findChildren<QWidget*>()) {
    const bool is_control =
        IsAnyOf<QLabel, QAbstractButton, QLineEdit, QPlainTextEdit, QAbstractItemView, QComboBox,
                QAbstractSpinBox, QSlider, QProgressBar>(widget);
    const QWidget* parent = widget->parentWidget();
    const bool is_part =
        IsAnyOf<QAbstractSpinBox, QComboBox, QAbstractItemView, QLineEdit, QTabBar>(parent) ||
        parent->objectName().startsWith("qt_");
    if (is_control && !is_part && widget->isVisible()) controls.push_back(widget);
  }
  return controls;
}

std::string Describe(const QWidget& widget) {
  QString text = widget.metaObject()->className();
  if (const auto* label = dynamic_cast<const QLabel*>(&widget)) text += " " + label->text();
  if (const auto* button = dynamic_cast<const QAbstractButton*>(&widget))
    text += " " + button->text();
  return text.toStdString();
}

/// Whether the last letter of a label touches its right edge. This looks at the picture, since the
/// measured width can be wrong.
bool RunsIntoItsEdge(QLabel& label) {
  const QImage picture = label.grab().toImage();
  const int last = picture.width() - 1;
  for (int y = 0; y < picture.height(); ++y) {
    if (picture.pixel(last, y) != picture.pixel(last, 0)) return true;
  }
  return false;
}

bool IsCut(QWidget& widget) {
  if (const auto* label = dynamic_cast<const QLabel*>(&widget); label && label->wordWrap()) {
    return label->heightForWidth(label->width()) > label->height();
  }
  if (auto* label = dynamic_cast<QLabel*>(&widget); label && label->text().contains('&')) {
    if (RunsIntoItsEdge(*label)) return true;
  }
  if (!IsAnyOf<QLabel, QAbstractButton>(&widget)) return false;
  const QSize needed = widget.minimumSizeHint();
  return needed.width() > widget.width() || needed.height() > widget.height();
}

/// The visible area of a widget, since parts of the dialog may be scrolled out of sight.
QRect PlaceOf(const QWidget& widget, const QDialog& dialog) {
  return widget.visibleRegion().boundingRect().translated(widget.mapTo(&dialog, QPoint()));
}

/// Runs the event loop until the layouts have settled.
void Settle() {
  for (int i = 0; i < 4; ++i) QApplication::processEvents();
}

/// By how much the dialog's content is larger than the visible area.
QSize Overhang(const QDialog& dialog) {
  for (QObject* child : dialog.children()) {
    if (const auto* area = dynamic_cast<ContentArea*>(child)) {
      return {area->horizontalScrollBar()->maximum(), area->verticalScrollBar()->maximum()};
    }
  }
  return {0, 0};
}

}  // namespace

std::unique_ptr<CDialogExt> MakeBareDialog(const DialogTemplate& shown) {
  if (!shown.is_page) return std::make_unique<CDialogExt>(shown);
  auto sheet = std::make_unique<DialogSheet>();
  sheet->AddPage<DialogPage>(shown);
  return sheet;
}

void ShowOnLaptop(CDialogExt& dialog, const std::function<void()>& look) {
  dialog.PretendScreen(kLaptopScreen);
  dialog.show();
  Settle();
  look();
  for (QTabWidget* tabs : dialog.findChildren<QTabWidget*>()) {
    const int first = tabs->currentIndex();
    for (int page = 0; page < tabs->count(); ++page) {
      if (page == first) continue;
      tabs->setCurrentIndex(page);
      Settle();
      look();
    }
  }
}

std::vector<std::string> FindUnreadable(const QDialog& dialog) {
  Settle();
  std::vector<std::string> faults;
  const std::vector<QWidget*> controls = VisibleControls(dialog);
  for (auto one = controls.begin(); one != controls.end(); ++one) {
    if (IsCut(**one)) faults.push_back(Describe(**one) + " is cut");
    const QRect place = PlaceOf(**one, dialog);
    for (auto other = one + 1; other != controls.end(); ++other) {
      if (place.intersects(PlaceOf(**other, dialog))) {
        faults.push_back(Describe(**one) + " covers " + Describe(**other));
      }
    }
  }
  return faults;
}

std::vector<std::string> FindFaultsOnLaptop(CDialogExt& dialog) {
  std::vector<std::string> faults;
  ShowOnLaptop(dialog,
               [&] { std::ranges::move(FindUnreadable(dialog), std::back_inserter(faults)); });
  const QSize overhang = Overhang(dialog);
  if (overhang.width() > 0)
    faults.push_back(std::to_string(overhang.width()) + " pixels too wide for a laptop");
  if (overhang.height() > 0)
    faults.push_back(std::to_string(overhang.height()) + " pixels too high for a laptop");
  return faults;
}

}  // namespace quorvex
