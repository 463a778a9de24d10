#pragma once

#include <vector>

#include "jobs/reports/auto_index.h"
#include "jobs/reports/report_scope.h"

namespace quorvex {

/// The indexes of CollectIndex, which also know the numbers that will be printed once they stand at
/// `place`. In the midst of a page they move the text behind them by more or less than whole pages.
std::vector<AutoIndex> CollectPlacedIndex(const CDocHandle& place, const ReportScope& scope);

}  // namespace quorvex
