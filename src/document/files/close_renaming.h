#pragma once

#include <filesystem>

#include "core/result.h"
#include "document/eng_doc.h"

namespace quorvex {

/// Whether a job still has the name that realtime gave it: "RT" and a digit.
bool HasAutomaticName(const std::filesystem::path& transcript);

/// Gives all files of a job another name: transcript, notes, dictionaries, recordings and texts.
/// All or none: no file of another job is overwritten.
Result RenameJob(const std::filesystem::path& transcript, std::string_view name);

/// Asks for the name of a job whose files are all closed, and gives it to them. The document knows
/// its new path afterwards.
void AskForJobName(CEngDoc& document);

}  // namespace quorvex
