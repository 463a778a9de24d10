#pragma once

#include <string_view>
#include <vector>

#include "layout/page.h"
#include "settings/values/font_entry.h"

namespace quorvex {

/// A font of a page. Sizes are hundredths of an inch.
struct PageFont {
  FontEntry entry;
  int width = 0;      ///< of its letters; 0: their own
  int percent = 100;  ///< of the entry's height

  bool operator==(const PageFont&) const = default;
};

/// Knows how wide letters are. A transcript is measured once, in twips, whatever it is shown on.
/// A unit tells which font it has.
class TextMeasurer {
 public:
  virtual ~TextMeasurer() = default;

  /// How wide the font's letters are if all have one width; otherwise 0. They then stand in the
  /// transcript's columns.
  virtual int GetPitch(const CTextUnit& unit) const = 0;
  /// From the top of the letters to the line they stand on.
  virtual int GetAscent(const CTextUnit& unit) const = 0;
  /// From one line of this font to the next.
  virtual int GetLineHeight(const CTextUnit& unit) const = 0;
  /// Where each character of the unit's text ends, from the unit's left edge.
  virtual std::vector<int> Measure(const CTextUnit& unit) const = 0;
};

/// Takes every font for one with letters of the same width. Plain text is measured so, and pages
/// can be laid out without a window.
class FixedPitchMeasurer final : public TextMeasurer {
 public:
  explicit FixedPitchMeasurer(int character_width = 144) : character_width_(character_width) {}

  int GetPitch(const CTextUnit&) const override { return character_width_; }
  int GetAscent(const CTextUnit&) const override { return character_width_; }
  int GetLineHeight(const CTextUnit&) const override { return character_width_ * 3 / 2; }
  std::vector<int> Measure(const CTextUnit& unit) const override;

 private:
  int character_width_;
};

}  // namespace quorvex
