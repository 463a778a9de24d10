#pragma once

#include <filesystem>

#include "document/eng_doc.h"

namespace quorvex {

/// Whether a job still has the name that realtime gave it: "RT" and a digit.
bool HasAutomaticName(const std::filesystem::path& transcript);

/// Asks for a job's name and renames all of its files: transcript, notes, dictionaries, recordings
/// and texts. If one of them can't be renamed, none is; files of other jobs are never overwritten.
/// The document has its new path afterwards.
void AskForJobName(CEngDoc& document);

/// Renames what is kept for a transcript in other places, such as its backup copies. `date_time` is
/// the transcript's time of creation.
void FollowRenamedTranscript(const std::filesystem::path& from, const std::filesystem::path& to,
                             const std::u16string& date_time);

}  // namespace quorvex
