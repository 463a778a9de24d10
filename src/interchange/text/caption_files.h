#pragma once

#include <optional>
#include <string>

#include "interchange/transcripts/exported_text.h"
#include "settings/values/output_settings.h"

namespace quorvex {

// Captions for a recording. Each returns nothing when the user cancels.

/// Timed text: a caption for each display line.
std::optional<std::string> MakeTtml(const ExportRange& range);
/// SAMI: a caption for each paragraph.
std::optional<std::string> MakeSami(const ExportRange& range, std::u16string_view title);
/// The bytes that an output with these settings would send for the text as a script: a
/// roll-up caption for each display line, or after the command for it a pop-on caption for each
/// paragraph. No output of the user is involved.
std::optional<std::string> MakeScc(const ExportRange& range, OutputSettings settings,
                                   std::u16string* lost_letters = nullptr);

}  // namespace quorvex
