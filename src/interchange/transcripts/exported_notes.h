#pragma once

#include <optional>
#include <string>

#include "interchange/transcripts/exported_text.h"

namespace quorvex {

/// A steno notes file with the strokes of a range, but for those of redacted words while these are
/// hidden. Nothing when that fails or the user cancels.
std::optional<std::string> MakeNotes(const ExportRange& range);

}  // namespace quorvex
