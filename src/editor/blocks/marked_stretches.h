#pragma once

#include <functional>

#include "editor/blocks/text_block.h"

namespace quorvex {

/// What a block holds of one paragraph. Both ends stand on a character, or at the paragraph's end.
struct Stretch {
  CDocHandle start;
  CDocHandle end;
};

/// Calls `change` for each paragraph of the block, and tells the peers what became of it.
void ForEachStretch(const TextBlock& block, const std::function<void(Stretch&)>& change);

/// Gives the stretch one font or one kind of text (kFontCode, kTypeCode). What follows keeps its
/// own.
void SetRunCode(Stretch& stretch, char16_t code, int value);

}  // namespace quorvex
