#pragma once

#include <string_view>
#include <vector>

#include "layout/page.h"

namespace quorvex {

/// Knows how wide letters are. A transcript is measured once, in twips, whatever it is shown on.
/// A unit tells which font it has.
class TextMeasurer {
 public:
  virtual ~TextMeasurer() = default;

  /// Letters of such a font stand in the transcript's columns, whatever their own width.
  virtual bool IsFixedPitch(const CTextUnit& unit) const = 0;
  /// From the top of the letters to the line they stand on.
  virtual int GetAscent(const CTextUnit& unit) const = 0;
  /// Where each character of the unit's text ends, from the unit's left edge.
  virtual std::vector<int> Measure(const CTextUnit& unit) const = 0;
};

/// Takes every font for one with letters of the same width. Plain text is measured so, and pages
/// can be laid out without a window.
class FixedPitchMeasurer final : public TextMeasurer {
 public:
  explicit FixedPitchMeasurer(int character_width = 144) : character_width_(character_width) {}

  bool IsFixedPitch(const CTextUnit&) const override { return true; }
  int GetAscent(const CTextUnit&) const override { return character_width_; }
  std::vector<int> Measure(const CTextUnit& unit) const override;

 private:
  int character_width_;
};

}  // namespace quorvex
