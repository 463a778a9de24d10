#pragma once

#include <string>
#include <string_view>

namespace quorvex {

enum class MeasureUnit { kInches, kCentimeters, kPoints, kLines, kSpaces };

/// The size of a line and of a space on the page, in twips.
struct MeasureScale {
  int line_height = 240;
  int character_width = 144;
};

/// A length in the unit that the user thinks in.
struct Measure {
  enum class Step { kCoarse, kFine };

  int hundredths = 0;
  MeasureUnit unit = MeasureUnit::kInches;

  std::string ToText() const;  ///< such as "1.25"
  /// Reads a length with up to two digits behind a point or comma.
  void SetText(std::string_view text);
  int ToTwips(const MeasureScale& scale) const;
  /// Changes the unit. Lines and spaces are rounded to whole ones.
  void ConvertTo(MeasureUnit other, const MeasureScale& scale);
  /// Changes the length by one step, but not below 0.
  void Spin(Step step, bool up);

  bool operator==(const Measure&) const = default;
};

}  // namespace quorvex
