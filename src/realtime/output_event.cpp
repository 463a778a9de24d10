#include "realtime/output_event.h"

#include "core/text/strings.h"
#include "settings/user_set.h"

namespace quorvex {

CaptionColor CaptionColorOf(std::uint32_t color) {
  switch (color) {
    case 0x0000FF:
      return kCaptionRed;
    case 0x00FF00:
      return kCaptionGreen;
    case 0x00FFFF:
      return kCaptionYellow;
    case 0xFF0000:
      return kCaptionBlue;
    case 0xFF00FF:
      return kCaptionMagenta;
    case 0xFFFF00:
      return kCaptionCyan;
    default:
      return kCaptionWhite;
  }
}

std::string AttributesText(const FontEntry& font, const CUserSet& user) {
  int attributes = 0;
  if (font.underline != 0) attributes |= kAttrUnderline;
  if (font.weight == user.settings.document.bold_weight) attributes |= kAttrBold;
  if (font.italic != 0) attributes |= kAttrItalic;
  if (font.vertical == user.settings.document.superscript_rise) attributes |= kAttrSuperscript;
  if (font.vertical == user.settings.document.subscript_rise) attributes |= kAttrSubscript;
  return {static_cast<char>(attributes), static_cast<char>(CaptionColorOf(font.color))};
}

std::string CaptionRowsText(int top_row, int rows) {
  return {static_cast<char>(top_row), static_cast<char>(rows)};
}

std::string CaptionModeText(int mode) { return IntToString(mode); }

std::string TimecodeText(const StrokeTime& time) {
  return {static_cast<char>(time.hour), static_cast<char>(time.minute),
          static_cast<char>(time.second), static_cast<char>(time.hundredths)};
}

}  // namespace quorvex
