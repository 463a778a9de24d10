#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// A font as settings and transcripts keep it. Texts refer to fonts by their place in a font list.
struct FontEntry {
  static constexpr std::size_t kMaxFaceLength = 31;

  std::int32_t id = 0;
  std::string face;           ///< cut to kMaxFaceLength bytes
  std::int32_t height = 0;    ///< negative: of the letters, positive: of the line, 0: no font
  std::int32_t weight = 0;    ///< 400 normal, 700 bold
  std::int32_t vertical = 0;  ///< offset of raised (positive) and lowered text
  std::uint8_t italic = 0;
  std::uint8_t underline = 0;
  std::uint8_t strike_out = 0;
  std::uint32_t color = 0;  ///< 0x00BBGGRR

  bool operator==(const FontEntry&) const = default;
};

/// Reads "Arial/-13/0", "Arial/-13/700/italic/underline/strikeout/C0" and the older form with
/// numbers for the three attributes. "/0/0/0" gives an empty entry.
FontEntry FontFromText(std::string_view text);
/// Face, height and weight, then the words of the attributes that are set.
std::string FontToText(const FontEntry& font);

/// The font's size in points. Heights count 96 to the inch.
int FontPoints(const FontEntry& font);
std::int32_t HeightOfPoints(int points);

/// Makes a font the first of a list. The others of the list that were variants of the earlier first
/// one, such as its bold form, get the new face and height.
void ChangeMainFont(std::vector<FontEntry>& fonts, const FontEntry& main_font);

/// The index of an equal font in the list. If it has none, the font is added.
int AddFontToTable(std::vector<FontEntry>& fonts, const FontEntry& font);

}  // namespace quorvex
