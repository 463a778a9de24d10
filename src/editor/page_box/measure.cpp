#include "editor/page_box/measure.h"

#include <algorithm>
#include <cstdint>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "settings/values/page_measures.h"

namespace quorvex {
namespace {

constexpr int kWhole = 100;
constexpr std::int64_t kMostHundredths = 999'999;  ///< as twips they fit an int in any unit

int TwipsOf(MeasureUnit unit, const MeasureScale& scale) {
  constexpr int kPoint = 20;
  const int twips[] = {kTwipsPerInch, kTwipsPerCentimeter, kPoint, scale.line_height,
                       scale.character_width};
  return std::max(twips[static_cast<int>(unit)], 1);
}

int Limited(std::int64_t hundredths) {
  return static_cast<int>(std::clamp<std::int64_t>(hundredths, 0, kMostHundredths));
}

}  // namespace

std::string Measure::ToText() const {
  return IntToString(hundredths / kWhole) + '.' + FormatTwoDigits(hundredths % kWhole);
}

void Measure::SetText(std::string_view text) {
  const std::size_t point = std::min(text.find_first_of(".,"), text.size());
  std::int64_t value = std::int64_t{StringToInt(text.substr(0, point))} * kWhole;
  int weight = kWhole / 10;
  for (std::size_t i = point + 1; i < text.size() && IsDigitChar(text[i]); ++i, weight /= 10) {
    value += (text[i] - '0') * weight;
  }
  hundredths = Limited(value);
}

int Measure::ToTwips(const MeasureScale& scale) const {
  return static_cast<int>(std::int64_t{hundredths} * TwipsOf(unit, scale) / kWhole);
}

void Measure::ConvertTo(MeasureUnit other, const MeasureScale& scale) {
  if (other == unit) return;
  hundredths = Limited(std::int64_t{ToTwips(scale)} * kWhole / TwipsOf(other, scale));
  unit = other;
  if (unit >= MeasureUnit::kLines) hundredths = (hundredths + kWhole / 2 - 1) / kWhole * kWhole;
}

void Measure::Spin(Step step, bool up) {
  const int coarse = unit >= MeasureUnit::kPoints ? kWhole : kWhole / 10;
  const int distance = step == Step::kCoarse ? coarse : coarse / 10;
  hundredths = Limited(hundredths + (up ? distance : -distance));
}

}  // namespace quorvex
