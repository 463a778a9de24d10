#pragma once

#include <filesystem>

#include "document/files/transcript_data.h"

namespace quorvex {

enum class Recovery {
  kNothingLeft,  ///< no backup copy and no change log
  kDeclined,
  kCancelled,
  kDone,
};

/// Offers the latest backup copy of a transcript whose file is empty or damaged, or what its change
/// log holds. `problem` says what is wrong with the file. On kDone the transcript is in `data`.
Recovery RecoverTranscript(const std::filesystem::path& path, std::string_view problem,
                           TranscriptData& data);

/// Gives a damaged file another name, so that nothing is lost when the transcript is saved.
bool PutDamagedFileAside(const std::filesystem::path& path);

}  // namespace quorvex
