#pragma once

#include <string>
#include <string_view>

#include "core/steno/steno.h"

namespace quorvex {

/// A stroke as paper tape shows it, each key in its column. One with a key that has no column is
/// written compactly, in the same width, so that no key gets lost.
std::string ToTapeLine(const StenoStroke& stroke);
/// The strokes of such a line, or of one in compact steno. What stands beside the tape is left out.
std::string KeysFromTapeLine(std::string_view line, LayoutId layout);

}  // namespace quorvex
