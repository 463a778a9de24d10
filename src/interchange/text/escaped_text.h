#pragma once

#include <string>

#include "interchange/transcripts/imported_transcript.h"

namespace quorvex {

// Text of captioning systems, with commands and accents behind backslashes.

/// From such a line on, a file is of this kind.
bool BeginsWithEscape(std::u16string_view line);

/// Commands become script commands, and every sentence that ends a line ends a paragraph.
void ReadEscapedLine(std::u16string line, ImportedTranscript& into);

}  // namespace quorvex
