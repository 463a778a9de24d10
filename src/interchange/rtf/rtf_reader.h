#pragma once

#include <string>
#include <string_view>

#include "core/prompts.h"
#include "interchange/transcripts/imported_transcript.h"

namespace quorvex {

struct RtfReading {
  LayoutId layout = kStandardLayout;  ///< the user's
  std::u16string speaker_pad;         ///< what stands behind a speaker's name
};

/// Reads a transcript in RTF/CRE, or the text of any RTF. What isn't RTF gives nothing; when the
/// user cancels, or the file is cut off, there is what came before.
void ReadRtfTranscript(std::string_view rtf, const RtfReading& options, ImportedTranscript& into,
                       Progress& progress);

}  // namespace quorvex
