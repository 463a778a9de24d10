#pragma once

#include "document/model/doc_handle.h"
#include "editor/typing/mark_format.h"

namespace quorvex {

/// Applies a typed mark to marked text: quotation marks, brackets, commas and dashes go around it
/// or away, a blank joins or splits a word, a hyphen or period goes between its letters.
/// `stitch_mode` is the user's setting. False for a character that does nothing to a block.
bool MarkBlockWith(char16_t mark, CDocHandle start, CDocHandle end, const MarkFormat& format,
                   int stitch_mode);

}  // namespace quorvex
