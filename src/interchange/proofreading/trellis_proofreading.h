#pragma once

#include <string>
#include <string_view>

#include "core/result.h"
#include "document/eng_doc.h"

namespace quorvex {

// Trellis Mobile gets every printed line with its page, number and time, as XML, and sends lines
// back with what the proofreader has quoted and remarked.

/// The document that Trellis Mobile gets. What is redacted stays hidden.
std::u16string ExportTrellisDocument(CEngDoc& document);

/// `changes` is the number of passages and comments that came of it. After a failure the transcript
/// is as it was.
Result ImportTrellisProofreading(CEngDoc& document, std::u16string_view xml, int& changes);

}  // namespace quorvex
