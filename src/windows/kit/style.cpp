#include "windows/kit/style.h"

#include <QApplication>
#include <QFontDatabase>
#include <QIcon>
#include <QPainter>
#include <QPalette>
#include <QPixmap>
#include <QPushButton>
#include <QSvgRenderer>
#include <QWidget>
#include <algorithm>

#include "settings/user_set.h"
#include "windows/kit/calm_style.h"
#include "windows/kit/font_picker.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

/// Dark enough for white text on it.
constexpr QColor kAccent(0x1c, 0x7c, 0x8c);
constexpr int kTextHeight = 15;  // pixels at 96 dots per inch: some 11 points

bool IsDark(const QPalette& palette) {
  return palette.color(QPalette::Window).lightness() <
         palette.color(QPalette::WindowText).lightness();
}

double Factor(TextSize size) {
  switch (size) {
    case TextSize::kSmall:
      return 0.87;
    case TextSize::kNormal:
      return 1;
    case TextSize::kLarge:
      return 1.2;
    case TextSize::kTitle:
      return 1.4;
  }
  return 1;
}

/// How much larger than usual a font of the settings is. The font of a new user counts as the size
/// that suits the screen. The result is limited, so that dialogs stay usable.
double Share(const FontEntry& font) {
  constexpr double kStandardHeight = 13;
  return font.height == 0 ? 1 : std::clamp(std::abs(font.height / kStandardHeight), 0.6, 2.0);
}

/// The emblem without the program's name below it.
QIcon ProgramIcon() {
  QSvgRenderer emblem(QStringLiteral(":/emblem.svg"));
  emblem.setViewBox(QRect(92, 16, 136, 136));
  QPixmap picture(128, 128);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  emblem.render(&painter);
  return picture;
}

}  // namespace

void ApplyStyle(QApplication& application) {
  QApplication::setStyle(new CalmStyle);
  QApplication::setWindowIcon(ProgramIcon());
  // Only these colours are set; all others follow the system, even when it changes. Placeholders
  // are set because dark systems may leave them black.
  QPalette accent;
  accent.setColor(QPalette::Highlight, kAccent);
  accent.setColor(QPalette::HighlightedText, Qt::white);
  accent.setColor(QPalette::Link, AccentColor(application.palette()));
  accent.setColor(QPalette::PlaceholderText, QuietColor(application.palette()));
  QApplication::setPalette(accent);
  QApplication::setFont(InterfaceFont());
}

QFont InterfaceFont(TextSize size, int zoom) {
  const FontEntry& wanted = GetUserSet().settings.display.ui_font;
  QFont font = QFontDatabase::systemFont(QFontDatabase::GeneralFont);
  const int system_height =
      font.pixelSize() > 0 ? font.pixelSize() : static_cast<int>(font.pointSizeF() * 96 / 72);
  if (const QString face = ToQt(wanted.face); QFontDatabase::hasFamily(face)) font.setFamily(face);
  if (wanted.weight > 0) font.setWeight(static_cast<QFont::Weight>(std::min(wanted.weight, 1000)));
  font.setItalic(wanted.italic != 0);
  if (size == TextSize::kTitle) font.setWeight(QFont::DemiBold);
  const double height =
      std::max(kTextHeight, system_height) * Share(wanted) * Factor(size) * zoom / 10000;
  font.setPixelSize(std::max(6, qRound(height)));
  return font;
}

QFont WindowFont(const FontEntry& font, const FontEntry& usual) {
  return font == usual ? InterfaceFont() : ToQFont(font);
}

int Gap(const QWidget& widget) { return std::max(4, widget.fontMetrics().height() / 2); }

QColor AccentColor(const QPalette& palette) {
  return IsDark(palette) ? QColor(0x4f, 0xb3, 0xc4) : kAccent;
}

QColor WarningColor(const QPalette& palette) {
  return IsDark(palette) ? QColor(0xf0, 0x8a, 0x7c) : QColor(0xb3, 0x3a, 0x2b);
}

QColor QuietColor(const QPalette& palette) {
  return Blend(palette.color(QPalette::WindowText), palette.color(QPalette::Window), 0.32);
}

void MakeDefault(QPushButton& button) {
  button.setProperty(kAside, false);
  button.setDefault(true);
}

}  // namespace quorvex
