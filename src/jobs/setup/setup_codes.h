#pragma once

#include <array>
#include <string_view>

#include "jobs/setup/setup_answers.h"
#include "settings/values/page_measures.h"

namespace quorvex::setup {

// What reading and writing the answers have to agree on.

inline constexpr int kWhole = 100;  ///< one, in hundredths
inline constexpr int kInch = kTwipsPerInch;
inline constexpr int kPitchTimesWidth = kInch * kWhole;

struct PaperSize {
  Measure width;
  Measure length;
};
inline constexpr std::array<PaperSize, 3> kPapers{{
    {{850}, {1100}},
    {{850}, {1400}},
    {{2100, MeasureUnit::kCentimeters}, {2970, MeasureUnit::kCentimeters}},
}};

/// PageLayout::time_frequency for each of SetupAnswers::Stamps.
inline constexpr std::array<int, 7> kStampCodes{0, 3, 4, 1, 2, 5, 6};
/// The setting `hour_range` for each pair of clock formats.
inline constexpr std::array<int, 3> kHourRanges{1, 2, 0};
inline constexpr int kTimeSizeWithSeconds = 3;

inline constexpr std::string_view kNumberFromLeft = "{P######}";
inline constexpr std::string_view kNumberFromRight = "{P< ######}";
/// PageLayout::page_number_row: in front of every line number.
inline constexpr int kNumberOnEveryLine = -1;

/// The width of the first page's number in the layout's format, in twips.
int GetNumberWidth(const PageLayout& layout);
int GetCenteredNumberColumn(const PageLayout& layout);
/// The setting `lines_per_page`: half lines where the text is double-spaced.
int CountLineSteps(const SetupAnswers& answers);

}  // namespace quorvex::setup
