#pragma once

#include <string_view>

#include "document/eng_doc.h"

namespace quorvex {

/// Fills a new document from a transcript of the system's first years, of which `file` is all
/// behind the signature. A damaged record ends it. False when the user has been told that not even
/// the header is there.
bool ReadOlderTranscript(CEngDoc& document, std::string_view file);

}  // namespace quorvex
