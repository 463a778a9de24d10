#pragma once

#include <string_view>

#include "document/eng_doc.h"

namespace quorvex {

/// Fills a new document from a transcript of the system's first years. `file` is what follows the
/// signature. A record that can't be found ends the transcript. False when the user has been told
/// that not even the header is there.
bool ReadOlderTranscript(CEngDoc& document, std::string_view file);

}  // namespace quorvex
