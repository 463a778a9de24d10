#pragma once

#include <string>
#include <vector>

#include "editor/edit_session.h"
#include "jobs/reports/report_scope.h"

namespace quorvex {

/// The formats that the user has counted last; at first those of testimony and by-lines.
std::vector<int> GetTimedFormats(const CUserSet& user);

/// How long each speaker has had the floor, by the times of the strokes in paragraphs of these
/// formats: a line for each speaker, one for the total and one for each group that has a name. With
/// by-lines, the floor is that of the examiner whom the last one names.
std::vector<std::u16string> MakeTimekeeperReport(CEngDoc& document, const ReportScope& scope,
                                                 const std::vector<int>& formats);

/// Inserts the report at the cursor, as one step, with a paragraph for each line.
void InsertTimekeeperReport(EditSession& edit, const std::vector<std::u16string>& report);

}  // namespace quorvex
