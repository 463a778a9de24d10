#pragma once

#include <string_view>

#include "document/model/doc_handle.h"

namespace quorvex {

/// Replaces `count` characters. The strokes stay, and redacted text stays redacted. Afterwards the
/// position is behind the new text; the result is where that begins.
CDocHandle ReplaceChars(CDocHandle& at, int count, std::u16string_view text, int type = kTypedText);

/// Whether this text stands at the position. Live text may have changed it while the user was
/// asked something.
bool StandsAt(const CDocHandle& at, std::u16string_view text);

}  // namespace quorvex
