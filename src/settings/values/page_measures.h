#pragma once

#include <string>
#include <string_view>

#include "settings/values/page_layout.h"

namespace quorvex {

/// The measures of a layout that the user can set, in the order in which the dialog offers them.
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
/// Sets a measure, raised to its least value: an inch for the page, a twip for lines and
/// characters.
void SetMeasure(PageLayout& layout, PageMeasure measure, int twips);

inline constexpr int kTwipsPerInch = 1440;
inline constexpr int kTwipsPerCentimeter = 567;

/// The unit in which the user reads lengths, numbered as in the setting `doc_units`.
enum class LengthUnit { kCentimeters, kInches };

/// A length with three decimals and no zero before the point: "1.000", "-.005".
std::string TwipsToUnitText(int twips, LengthUnit unit);
/// Reads a length with a point or comma. Decimals beyond the third are ignored.
int UnitTextToTwips(std::string_view text, LengthUnit unit);

/// How many lines of a page are numbered.
int GetNumberedLines(const PageLayout& layout);
void SetNumberedLines(PageLayout& layout, int lines);

/// Sets the footer from lines that end in LF, and cuts what a transcript's file can't hold.
void SetFooterText(PageLayout& layout, std::string text);

}  // namespace quorvex
