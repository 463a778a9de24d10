#pragma once

#include <functional>
#include <vector>

#include "document/model/stretch.h"
#include "editor/blocks/text_block.h"

namespace quorvex {

/// The part of the block in each paragraph, from its first letter on.
std::vector<Stretch> GetStretches(const TextBlock& block);

/// The same for a block that goes elsewhere, with the index items that it takes along.
std::vector<Stretch> GetMovedStretches(const TextBlock& block);

/// Calls `change` for the part of the block in each paragraph, and sends the changes to the peers.
void ForEachStretch(const TextBlock& block, const std::function<void(Stretch&)>& change);

/// Gives the stretch one font or one kind of text (kFontCode, kTypeCode). What follows keeps its
/// own.
void SetRunCode(Stretch& stretch, char16_t code, int value);

}  // namespace quorvex
