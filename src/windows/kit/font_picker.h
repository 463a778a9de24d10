#pragma once

#include <QFont>
#include <optional>

#include "settings/values/font_entry.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// What the font is for. Text of a transcript can also be raised, lowered and coloured, the text of
/// a window can't. Steno needs letters of equal width.
enum class FontUse { kTranscript, kWindow, kSteno };

/// Lets the user choose a font. Properties that the user doesn't touch stay exactly as they were,
/// even a typeface that this computer lacks: the transcript may be printed on another one.
class CPickFont : public CDialogExt {
 public:
  explicit CPickFont(const FontEntry& preset, QWidget* parent = nullptr,
                     FontUse use = FontUse::kTranscript);

  FontEntry Font;  ///< the font to begin with; after OK the chosen one

 private:
  void ShowFont();
  FontEntry ReadFont() const;
};

/// Returns the chosen font; nothing when cancelled.
std::optional<FontEntry> ChooseFont(QWidget* parent, const FontEntry& preset,
                                    FontUse use = FontUse::kTranscript);

/// The font for the screen, where an inch is taken to have 96 pixels, whatever their real size.
QFont ToQFont(const FontEntry& font);
bool IsFixedPitch(const FontEntry& font);
/// Shows a label in this font, but no larger than its dialog has room for.
void ShowFontSample(QWidget& label, const FontEntry& font);

}  // namespace quorvex
