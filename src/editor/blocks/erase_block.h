#pragma once

#include "editor/blocks/text_block.h"

namespace quorvex {

/// Deletes the text of a block and returns the place where it was.
CDocHandle EraseTextOf(const TextBlock& block);

}  // namespace quorvex
