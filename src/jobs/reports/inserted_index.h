#pragma once

#include "document/model/index_comments.h"
#include "editor/edit_session.h"
#include "jobs/reports/report_scope.h"

namespace quorvex {

/// Remembers with which lines an index begins and ends, and what it has between them that stands on
/// no line. To be called with a draft that holds its first comment and its lines.
void KeepEdgesOfIndex(CEngDoc& document, const CEngDoc& draft);

/// If the transcript has an index for these volumes, asks whether it is to go, and removes it as
/// one step. What somebody has written between its comments since, such as a title page, stays, and
/// so do the print commands that he has put at its lines. The cursor then stands where the index
/// was, for the next one.
void OfferToRemoveIndex(EditSession& edit, const ReportScope& scope = {});

/// Redacts in the line of an item of the next index what was redacted in the one that was removed:
/// the transcript may say no word of a sealed description. `item` is what its label begins with.
void RedactAsBefore(CEngDoc& document, CParagraph& line, CEngDoc& draft, std::u16string_view item);

}  // namespace quorvex
