#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// Whether the character before the position is a period that belongs to its word, as in "Inc." and
/// "p.m.". It stays when another mark comes there.
bool FollowsAbbreviation(const CDocHandle& at);

}  // namespace quorvex
