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

/// What is kept elsewhere for a transcript of this date, such as its backup copies, goes on under
/// its new name.
void FollowRenamedTranscript(const std::filesystem::path& from, const std::filesystem::path& to,
                             const std::u16string& date_time);

}  // namespace quorvex
