#pragma once

#include <cstdint>

#include "interchange/transcripts/imported_transcript.h"

namespace quorvex {

/// Whether most of what was read are words of some language. A file that is read in the format of
/// another system gives text, too, but no words. `source_size` is the file's size in bytes: when a
/// long file gives next to nothing, it was misread as well.
bool IsReadable(const ImportedTranscript& imported, std::uint64_t source_size);

}  // namespace quorvex
