#pragma once

#include <optional>
#include <string>

#include "interchange/transcripts/exported_text.h"

namespace quorvex {

/// The file in RTF/CRE: RTF whose words "\cx..." carry strokes, times, untranslates, conflicts and
/// labels. Redacted text goes without its strokes. Nothing when the user cancels.
std::optional<std::string> MakeRtfTranscript(const ExportRange& range);

}  // namespace quorvex
