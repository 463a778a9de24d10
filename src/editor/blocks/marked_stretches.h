#pragma once

#include <functional>

#include "editor/blocks/text_block.h"
#include "translation/globals/translations.h"

namespace quorvex {

/// Calls `change` for the part of the block in each paragraph, and sends the changes to the peers.
void ForEachStretch(const TextBlock& block, const std::function<void(Stretch&)>& change);

/// Gives the stretch one font or one kind of text (kFontCode, kTypeCode). What follows keeps its
/// own.
void SetRunCode(Stretch& stretch, char16_t code, int value);

}  // namespace quorvex
