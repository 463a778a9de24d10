#pragma once

#include <cstdint>

#include "interchange/transcripts/imported_transcript.h"

namespace quorvex {

/// Whether most of what was read are words of some language. A file that is read as one of another
/// system gives text too, but not such. `source_size` is that of the file, in bytes: next to
/// nothing out of a long file isn't what the file says either.
bool IsReadable(const ImportedTranscript& imported, std::uint64_t source_size);

}  // namespace quorvex
