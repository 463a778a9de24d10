#pragma once

#include <optional>

#include "document/model/doc_handle.h"

namespace quorvex {

// A place at the live end of a transcript is found again after a crash by what follows it: text
// above may have been edited, and indexes also count codes, which files may keep elsewhere.

/// How many characters there are from the place to the end of the transcript.
int CountCharactersToEnd(const CDocHandle& place);
/// The character from which there are so many to the end; none when the transcript has fewer.
std::optional<CDocHandle> FindFromEnd(CEngDoc& document, int to_end);

}  // namespace quorvex
