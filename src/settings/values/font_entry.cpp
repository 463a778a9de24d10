#include "settings/values/font_entry.h"

#include <algorithm>
#include <cmath>

#include "core/text/strings.h"

namespace quorvex {

constexpr double kPointsPerHeight = 72.0 / 96;

FontEntry FontFromText(std::string_view text) {
  FontEntry font;
  const auto fields = SplitString(text, '/');
  font.face = fields[0].substr(0, FontEntry::kMaxFaceLength);
  if (fields.size() > 1) font.height = StringToInt(fields[1]);
  if (fields.size() > 2) font.weight = StringToInt(fields[2]);
  std::uint8_t* const numbered[] = {&font.italic, &font.underline, &font.strike_out};
  for (std::size_t i = 3; i < fields.size(); ++i) {
    const auto& field = fields[i];
    if (field == "italic") {
      font.italic = 1;
    } else if (field == "underline") {
      font.underline = 1;
    } else if (field == "strikeout") {
      font.strike_out = 1;
    } else if (i - 3 < std::size(numbered) && StringToInt(field) != 0) {
      *numbered[i - 3] = 1;
    }
  }
  return font;
}

std::string FontToText(const FontEntry& font) {
  auto text = font.face + '/' + IntToString(font.height) + '/' + IntToString(font.weight);
  if (font.italic != 0) text += "/italic";
  if (font.underline != 0) text += "/underline";
  if (font.strike_out != 0) text += "/strikeout";
  return text;
}

int FontPoints(const FontEntry& font) {
  return static_cast<int>(std::lround(std::abs(font.height * kPointsPerHeight)));
}

std::int32_t HeightOfPoints(int points) {
  return static_cast<std::int32_t>(-std::lround(points / kPointsPerHeight));
}

void ChangeMainFont(std::vector<FontEntry>& fonts, const FontEntry& main_font) {
  if (fonts.empty()) return fonts.push_back(main_font);
  const FontEntry old = fonts.front();
  for (FontEntry& font : fonts) {
    if (font.face != old.face || font.height != old.height) continue;
    font.face = main_font.face;
    font.height = main_font.height;
  }
  fonts.front() = main_font;
}

int AddFontToTable(std::vector<FontEntry>& fonts, const FontEntry& font) {
  const auto found = std::find(fonts.begin(), fonts.end(), font);
  const auto place = static_cast<int>(found - fonts.begin());
  if (found == fonts.end()) fonts.push_back(font);
  return place;
}

}  // namespace quorvex
