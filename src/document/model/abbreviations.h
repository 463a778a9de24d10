#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// Whether the character at an index is a period that belongs to its word, as in "Inc." and "p.m.".
bool IsOfAbbreviation(const CodedText& text, int index);

/// Whether the character before the position is such a period. It stays when another mark comes
/// there.
bool FollowsAbbreviation(const CDocHandle& at);

}  // namespace quorvex
