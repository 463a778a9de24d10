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

// The look of all windows: calm surfaces, one accent colour, and text that can be read at arm's
// length. All measures depend on the size of the text, so that a zoomed dialog keeps its
// proportions.

/// Gives the program its look, light or dark as the system is set.
void ApplyStyle(QApplication& application);

enum class TextSize { kSmall, kNormal, kLarge, kTitle };

/// The font of the interface as the user has set it. `zoom` is in hundredths of a percent.
QFont InterfaceFont(TextSize size = TextSize::kNormal, int zoom = 10000);

/// A font that the settings have for text in windows. If it is still the `usual` one, the font of
/// the interface is used.
QFont WindowFont(const FontEntry& font, const FontEntry& usual);

/// The distance between two controls. Around a group of controls it is twice as much.
int Gap(const QWidget& widget);

QColor AccentColor(const QPalette& palette);
/// The colour of text about something that went wrong or can't be undone.
QColor WarningColor(const QPalette& palette);
/// The colour of explanations.
QColor QuietColor(const QPalette& palette);

/// Makes Enter press this button from now on.
void MakeDefault(QPushButton& button);

/// An icon from resources/icons, drawn in the palette's text colour; a null icon if there is none
/// of this name.
QIcon StyleIcon(std::string_view name);
/// The icon of a command.
QIcon CommandIcon(int command);

}  // namespace quorvex
