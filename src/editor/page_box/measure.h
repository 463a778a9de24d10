#pragma once

#include <string>
#include <string_view>

namespace quorvex {

enum class MeasureUnit { kInches, kCentimeters, kPoints, kLines, kSpaces };

/// What a line and a space measure on the page that is being set up, in twips.
struct MeasureScale {
  int line_height = 240;
  int character_width = 144;
};

/// A length in the unit that the user thinks in.
struct Measure {
  enum class Step { kCoarse, kFine };

  int hundredths = 0;
  MeasureUnit unit = MeasureUnit::kInches;

  std::string ToText() const;  ///< "1.25"
  /// Reads two digits behind the point, or the comma.
  void SetText(std::string_view text);
  int ToTwips(const MeasureScale& scale) const;
  /// Lines and spaces come out whole.
  void ConvertTo(MeasureUnit other, const MeasureScale& scale);
  /// Never below 0.
  void Spin(Step step, bool up);

  bool operator==(const Measure&) const = default;
};

}  // namespace quorvex
