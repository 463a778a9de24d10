#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

// Convert between the numbers that are printed in front of lines, by which people cite them, and
// half lines, in which pages are counted. An ordinary layout has a number on every second half
// line, the parliamentary one on each.

int GetLineNumber(const CEngDoc& document, int half_line);
int GetLineNumber(const CDocHandle& at);
/// The first half line that has this line number.
int GetHalfLine(const CEngDoc& document, int line_number);

}  // namespace quorvex
