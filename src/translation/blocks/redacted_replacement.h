#pragma once

#include <filesystem>

#include "document/eng_doc.h"

namespace quorvex {

/// Asks before a transcript gives way to one that may show what it hides; null when nobody knows
/// what comes.
bool MayReplaceRedacted(const std::filesystem::path& transcript, const CEngDoc* coming);
/// The same for files of any kind. `source` may be empty.
bool MayReplaceRedacted(const std::filesystem::path& transcript,
                        const std::filesystem::path& source);

}  // namespace quorvex
