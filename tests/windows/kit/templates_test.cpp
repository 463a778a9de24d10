// Opens every dialog template and looks at it as a user would: is a text cut off, does one control
// cover another, does code ask for controls that the template lacks?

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
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>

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

// --- Ids that code names

std::string ReadWithoutComments(const std::filesystem::path& path) {
  std::ifstream file(path);
  std::string text;
  for (std::string line; std::getline(file, line);) text += line.substr(0, line.find("//")) + "\n";
  return text;
}

std::vector<std::smatch> AllMatches(const std::string& text, const std::regex& pattern) {
  return {std::sregex_iterator(text.begin(), text.end(), pattern), std::sregex_iterator()};
}

/// Header and source together, by their path without extension.
std::map<std::string, std::string> SourceUnits() {
  std::map<std::string, std::string> units;
  const std::filesystem::path source = std::filesystem::path(TEST_DATA) / "../../src";
  for (const auto& entry : std::filesystem::recursive_directory_iterator(source)) {
    if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
    units[std::filesystem::path(entry.path()).replace_extension().string()] +=
        ReadWithoutComments(entry.path());
  }
  return units;
}

TEST(DialogTemplates, HaveTheControlsThatCodeAsksFor) {
  const std::regex opened(R"(CDialogExt\((\d+),)");
  const std::regex constant(R"((k\w+) = (\d+)\b)");
  const std::regex asked(
      R"(\b(?:Control<\w*>|GetText|SetText|GetNumber|SetNumber|IsChecked|SetChecked|SetItems|Bind|)"
      R"(OnClick|OnChange|ShowControl|EnableControl|SetCustomControl)\((\w+))");
  int dialogs = 0;
  for (const auto& [path, text] : SourceUnits()) {
    std::set<int> controls;
    for (const std::smatch& match : AllMatches(text, opened)) {
      const DialogTemplate* shown = FindDialog(std::stoi(match[1]));
      EXPECT_TRUE(shown) << path << " opens dialog " << match[1];
      if (!shown) continue;
      for (const DialogControl& control : shown->controls) controls.insert(control.id);
      ++dialogs;
    }
    if (controls.empty()) continue;
    std::map<std::string, int> constants;
    for (const std::smatch& match : AllMatches(text, constant)) {
      constants[match[1]] = std::stoi(match[2]);
    }
    for (const std::smatch& match : AllMatches(text, asked)) {
      const std::string name = match[1];
      const auto named = constants.find(name);
      if (named == constants.end() && !std::isdigit(static_cast<unsigned char>(name[0]))) continue;
      const int id = named == constants.end() ? std::stoi(name) : named->second;
      EXPECT_TRUE(controls.contains(id)) << path << " asks for control " << name << ", " << id;
    }
  }
  EXPECT_GT(dialogs, 5);
}

}  // namespace
}  // namespace quorvex
