#pragma once

#include <string>
#include <string_view>

#include "settings/values/page_layout.h"

namespace quorvex {

/// The distances of a layout that the user sets one by one, in the order in which they are offered.
enum class PageMeasure {
  kPageLength,
  kPageWidth,
  kTopMargin,
  kHeaderMargin,
  kFooterMargin,
  kLineHeight,
  kCharacterSpacing,
  kLeftPrintMargin,
  kLineNumberMargin,
  kPageNumberRow,
  kPageNumberColumn,
  kTimecodeMargin,
  kParagraphNumberMargin,
};

int GetMeasure(const PageLayout& layout, PageMeasure measure);
/// Sets a distance. A page is raised to an inch, a line or a character to a twip.
void SetMeasure(PageLayout& layout, PageMeasure measure, int twips);

inline constexpr int kTwipsPerInch = 1440;
inline constexpr int kTwipsPerCentimeter = 567;

/// As the setting `doc_units` counts them.
enum class LengthUnit { kCentimeters, kInches };

/// With three digits behind the point and no zero in front of it: "1.000", "-.005".
std::string TwipsToUnitText(int twips, LengthUnit unit);
/// Digits beyond the third behind the point or comma don't count.
int UnitTextToTwips(std::string_view text, LengthUnit unit);

/// The lines of a page that have a number.
int GetNumberedLines(const PageLayout& layout);
void SetNumberedLines(PageLayout& layout, int lines);

/// Takes lines that end in LF, and cuts what a transcript can't keep.
void SetFooterText(PageLayout& layout, std::string text);

}  // namespace quorvex
