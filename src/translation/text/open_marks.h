#pragma once

#include <string_view>

#include "document/model/doc_handle.h"

namespace quorvex {

/// The paragraph before this one if the same speech goes on from there: behind a caption, whose end
/// leaves a blank, or behind an aside that somebody has typed. Null where it begins.
const CParagraph* FindSpeechBefore(const CEngDoc& document, const CParagraph& paragraph);

/// Whether the speech before the position has opened such marks, as for a quotation, and not closed
/// them again. The text alone tells, so it doesn't matter who has written or deleted them.
bool HasOpenMark(const CDocHandle& at, std::string_view opening, std::string_view closing);

}  // namespace quorvex
