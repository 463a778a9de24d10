#pragma once

#include <QFont>
#include <optional>

#include "settings/values/font_entry.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Text of a transcript can be raised, lowered and coloured; the font of a window can't. Steno also
/// needs letters of one width.
enum class FontUse { kTranscript, kWindow, kSteno };

/// Lets the user choose a font. What isn't touched stays exactly as it was, also a face that this
/// computer lacks: the transcript may be printed on another.
class CPickFont : public CDialogExt {
 public:
  explicit CPickFont(const FontEntry& preset, QWidget* parent = nullptr,
                     FontUse use = FontUse::kTranscript);

  FontEntry Font;  ///< the preset; after OK the chosen one

 private:
  void ShowFont();
  FontEntry ReadFont() const;
};

/// Nothing when cancelled.
std::optional<FontEntry> ChooseFont(QWidget* parent, const FontEntry& preset,
                                    FontUse use = FontUse::kTranscript);

/// For the screen, where an inch has 96 pixels whatever their real size.
QFont ToQFont(const FontEntry& font);
bool IsFixedPitch(const FontEntry& font);
/// Gives a label the font, but no size that would burst its dialog.
void ShowFontSample(QWidget& label, const FontEntry& font);

}  // namespace quorvex
