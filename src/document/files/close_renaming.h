#pragma once

#include <filesystem>

#include "document/eng_doc.h"

namespace quorvex {

/// Whether a job still has the name that realtime gave it: "RT" and a digit.
bool HasAutomaticName(const std::filesystem::path& transcript);

/// Asks for the name of a job and gives it to all of its files: transcript, notes, dictionaries,
/// recordings and texts. All or none: no file of another job is overwritten. The document knows its
/// new path afterwards.
void AskForJobName(CEngDoc& document);

}  // namespace quorvex
