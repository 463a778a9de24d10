#pragma once

#include <filesystem>

#include "document/eng_doc.h"

namespace quorvex {

/// Appends every stroke of the transcript to a steno notes file, which begins anew when there is
/// none. False when that fails, which the user has been told.
bool WriteStenoToNotes(const CEngDoc& document, const std::filesystem::path& notes);

}  // namespace quorvex
