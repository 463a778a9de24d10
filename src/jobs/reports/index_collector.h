#pragma once

#include <vector>

#include "jobs/reports/auto_index.h"
#include "jobs/reports/report_scope.h"

namespace quorvex {

/// The indexes that the "Index command" paragraphs of transcripts make, sorted, in the order in
/// which they are first named. A command has the fields
///
///   index|item|format|description|location|expression
///
/// With the last one it is a rule: it adds its item for every later paragraph in which the regular
/// expression is found, with "\1" for what a group has matched.
///
/// `place` is where the index will stand, in the first transcript.
std::vector<AutoIndex> CollectIndex(const CDocHandle& place, const ReportScope& scope);

}  // namespace quorvex
