#pragma once

#include <QColor>
#include <QFont>
#include <QIcon>
#include <string_view>

class QApplication;
class QPalette;
class QPushButton;
class QWidget;

namespace quorvex {

struct FontEntry;

// How the windows look: calm surfaces, one accent colour, text that can be read at arm's length.
// All measures follow the size of the text, so a zoomed dialog keeps its proportions.

/// Gives the program its look. Light or dark is as the system has it.
void ApplyStyle(QApplication& application);

enum class TextSize { kSmall, kNormal, kLarge, kTitle };

/// The font of the user's interface setting; `zoom` in hundredths of a percent.
QFont InterfaceFont(TextSize size = TextSize::kNormal, int zoom = 10000);

/// A font of the settings for text in windows. Whoever has left it as it came gets the interface's.
QFont WindowFont(const FontEntry& font, const FontEntry& usual);

/// The distance between two controls; twice that around them.
int Gap(const QWidget& widget);

QColor AccentColor(const QPalette& palette);
/// For what went wrong or can't be taken back.
QColor WarningColor(const QPalette& palette);
/// For text that explains.
QColor QuietColor(const QPalette& palette);

/// Enter does what the button says from now on.
void MakeDefault(QPushButton& button);

/// A picture of resources/icons in the colour of the palette's text; no icon when there is none.
QIcon StyleIcon(std::string_view name);
/// The icon of a command.
QIcon CommandIcon(int command);

}  // namespace quorvex
