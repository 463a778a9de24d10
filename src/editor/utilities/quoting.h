#pragma once

#include "editor/edit_session.h"

namespace quorvex {

enum class Quoting { kQuote, kUnquote };

/// Changes the format of the block's paragraphs, or of the cursor's, to its counterpart in the
/// user's list: there are special ones for testimony that is read into the record. The quoting
/// symbol is added to speakers, or removed from them.
void QuoteParagraphs(EditSession& edit, Quoting direction);

}  // namespace quorvex
