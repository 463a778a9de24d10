#pragma once

#include "editor/edit_session.h"

namespace quorvex {

enum class Quoting { kQuote, kUnquote };

/// The paragraphs of the block, or the cursor's, get the format that the user's list pairs with
/// theirs: testimony that is read into the record. Speakers get or lose the quoting symbol.
void QuoteParagraphs(EditSession& edit, Quoting direction);

}  // namespace quorvex
