#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

// Lines are cited by the numbers printed in front of them. Pages are counted in half lines, and
// double-spaced text has a number on every second one; the parliamentary format numbers them all.

int GetLineNumber(const CEngDoc& document, int half_line);
int GetLineNumber(const CDocHandle& at);
/// The first half line with this number.
int GetHalfLine(const CEngDoc& document, int line_number);

}  // namespace quorvex
