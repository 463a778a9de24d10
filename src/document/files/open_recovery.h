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

/// For a transcript whose file is empty or damaged: offers the latest backup copy, or what the
/// change log holds. `problem` says what is wrong with the file. The result is in `data` if the
/// function returns kDone.
Recovery RecoverTranscript(const std::filesystem::path& path, std::string_view problem,
                           TranscriptData& data);

/// Gives a damaged file another name, so that nothing is lost when the transcript is saved.
bool PutDamagedFileAside(const std::filesystem::path& path);

}  // namespace quorvex
