#include "settings/values/page_measures.h"

#include <algorithm>
#include <cstdint>
#include <limits>

#include "core/text/strings.h"

namespace quorvex {
namespace {

constexpr int kThousand = 1000;
constexpr std::size_t kDecimals = 3;
constexpr int kLongest = std::numeric_limits<std::int16_t>::max();

struct Field {
  std::int32_t PageLayout::*member;  ///< null for the line height, which has only 16 bits
  int least = -kLongest;
};

constexpr Field kFields[] = {
    {&PageLayout::page_length, kTwipsPerInch},
    {&PageLayout::page_width, kTwipsPerInch},
    {&PageLayout::top_margin},
    {&PageLayout::header_margin},
    {&PageLayout::footer_margin},
    {nullptr, 1},
    {&PageLayout::twips_per_unit, 1},
    {&PageLayout::left_offset},
    {&PageLayout::line_number_margin},
    {&PageLayout::page_number_row},
    {&PageLayout::page_number_column},
    {&PageLayout::time_margin},
    {&PageLayout::question_number_margin},
};

std::int64_t TwipsPer(LengthUnit unit) {
  return unit == LengthUnit::kCentimeters ? kTwipsPerCentimeter : kTwipsPerInch;
}

int StepsPerLine(const PageLayout& layout) { return layout.military ? 1 : 2; }

}  // namespace

int GetMeasure(const PageLayout& layout, PageMeasure measure) {
  const Field& field = kFields[static_cast<int>(measure)];
  return field.member ? layout.*field.member : layout.line_height;
}

void SetMeasure(PageLayout& layout, PageMeasure measure, int twips) {
  const Field& field = kFields[static_cast<int>(measure)];
  twips = std::clamp(twips, field.least, kLongest);
  if (field.member) {
    layout.*field.member = twips;
  } else {
    layout.line_height = static_cast<std::int16_t>(twips);
  }
}

std::string TwipsToUnitText(int twips, LengthUnit unit) {
  const std::int64_t thousandths = std::int64_t{twips} * kThousand / TwipsPer(unit);
  std::string digits = std::to_string(std::abs(thousandths));
  if (digits.size() < kDecimals) digits.insert(0, kDecimals - digits.size(), '0');
  digits.insert(digits.size() - kDecimals, ".");
  return thousandths < 0 ? '-' + digits : digits;
}

int UnitTextToTwips(std::string_view text, LengthUnit unit) {
  const std::string number = TrimBlanks(text);
  const std::size_t point = std::min(number.find_first_of(".,"), number.size());
  std::string decimals = number.substr(std::min(point + 1, number.size()));
  decimals.resize(kDecimals, '0');
  const std::int64_t thousandths = StringToInt(number.substr(0, point) + decimals);
  return static_cast<int>(
      std::clamp<std::int64_t>(thousandths * TwipsPer(unit) / kThousand, -kLongest, kLongest));
}

int GetNumberedLines(const PageLayout& layout) {
  return layout.lines_per_page / StepsPerLine(layout);
}

void SetNumberedLines(PageLayout& layout, int lines) {
  if (lines != GetNumberedLines(layout)) layout.lines_per_page = lines * StepsPerLine(layout);
}

void SetFooterText(PageLayout& layout, std::string text) {
  ReplaceAll(text, "\n", "\r\n");
  text.resize(std::min(text.size(), PageLayout::kMaxFooterText));
  if (text.ends_with('\r')) text.pop_back();
  layout.footer_text = std::move(text);
}

}  // namespace quorvex
