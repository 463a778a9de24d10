// Opens every dialog template and looks at it as a user would: is a text cut off, does one control
// cover another?

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QSlider>

#include <gtest/gtest.h>

#include "settings/user_set.h"
#include "windows/kit/dialog_ext.h"
#include "windows/kit/style.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

template <class... Kinds>
bool IsAnyOf(const QWidget* widget) {
  return (dynamic_cast<const Kinds*>(widget) || ...);
}

/// The visible controls, without the parts that some are made of.
std::vector<QWidget*> VisibleControls(const QDialog& dialog) {
  std::vector<QWidget*> controls;
  for (QWidget* widget : dialog.findChildren<QWidget*>()) {
    const bool is_control =
        IsAnyOf<QLabel, QAbstractButton, QLineEdit, QPlainTextEdit, QAbstractItemView, QComboBox,
                QAbstractSpinBox, QSlider, QProgressBar>(widget);
    const QWidget* parent = widget->parentWidget();
    const bool is_part =
        IsAnyOf<QAbstractSpinBox, QComboBox, QAbstractItemView, QLineEdit>(parent) ||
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

bool IsCut(const QWidget& widget) {
  if (const auto* label = dynamic_cast<const QLabel*>(&widget); label && label->wordWrap()) {
    return label->heightForWidth(label->width()) > label->height();
  }
  if (!IsAnyOf<QLabel, QAbstractButton>(&widget)) return false;
  const QSize needed = widget.minimumSizeHint();
  return needed.width() > widget.width() || needed.height() > widget.height();
}

void ExpectReadable(const QDialog& dialog) {
  const std::vector<QWidget*> controls = VisibleControls(dialog);
  const auto place = [&](const QWidget* widget) {
    // What a small screen has no room for scrolls.
    const QRect seen = widget->visibleRegion().boundingRect();
    return seen.translated(widget->mapTo(&dialog, QPoint()));
  };
  for (auto one = controls.begin(); one != controls.end(); ++one) {
    EXPECT_FALSE(IsCut(**one)) << Describe(**one) << " is cut";
    for (auto other = one + 1; other != controls.end(); ++other) {
      EXPECT_FALSE(place(*one).intersects(place(*other)))
          << Describe(**one) << " covers " << Describe(**other);
    }
  }
}

/// Lets the layouts follow each other's changes.
void Settle() {
  for (int i = 0; i < 4; ++i) QApplication::processEvents();
}

/// Other languages need up to half as much room again.
void MakeTextsLonger(const QDialog& dialog) {
  const auto longer = [](const QString& text) { return text + QString(text.size() / 2, 'e'); };
  for (auto* label : dialog.findChildren<QLabel*>()) label->setText(longer(label->text()));
  for (auto* button : dialog.findChildren<QAbstractButton*>()) {
    button->setText(longer(button->text()));
  }
}

TEST(DialogTemplates, CanBeReadAtEverySizeAndInLongLanguages) {
  FreshUser fresh;
  ApplyStyle(*qApp);
  for (const DialogTemplate& shown : AllDialogs()) {
    for (const int zoom : {10000, 15000}) {
      SCOPED_TRACE("dialog " + std::to_string(shown.id) + " at " + std::to_string(zoom / 100) +
                   " %");
      fresh.user.GetDialogLayout(shown.id).zoom = zoom;
      CDialogExt dialog(shown.id);
      dialog.show();
      Settle();
      ExpectReadable(dialog);
      if (zoom == 10000) {
        EXPECT_LE(dialog.sizeHint().width(), 1280) << "too wide for a small screen";
        EXPECT_LE(dialog.sizeHint().height(), 760) << "too high for a small screen";
      }
      MakeTextsLonger(dialog);
      Settle();
      ExpectReadable(dialog);
    }
  }
}

}  // namespace
}  // namespace quorvex
