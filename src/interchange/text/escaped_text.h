#pragma once

#include <string>

#include "interchange/transcripts/imported_transcript.h"

namespace quorvex {

// Text of captioning systems, with commands and accents behind backslashes.

/// Whether a line shows that the file is of this kind from here on.
bool BeginsWithEscape(std::u16string_view line);

/// Adds a line. Its commands become script commands, and a sentence at its end ends a paragraph.
void ReadEscapedLine(std::u16string line, ImportedTranscript& into);

}  // namespace quorvex
