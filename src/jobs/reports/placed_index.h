#pragma once

#include <vector>

#include "jobs/reports/auto_index.h"
#include "jobs/reports/report_scope.h"

namespace quorvex {

/// The indexes of CollectIndex, which also know the numbers that will be printed once they stand at
/// `place`. These are read off a copy of the transcript: indexes that begin in the midst of a page
/// move the text behind them by more or less than whole pages.
std::vector<AutoIndex> CollectPlacedIndex(const CDocHandle& place, const ReportScope& scope);

}  // namespace quorvex
