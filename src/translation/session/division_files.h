#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "core/result.h"
#include "dictionary/dix_entry.h"
#include "document/files/transcript_data.h"
#include "document/model/doc_handle.h"

namespace quorvex {

/// The stretch between two positions as a transcript of its own.
TranscriptData TakeStretch(const CDocHandle& start, const CDocHandle& end);

/// Copies a span of a WAV file, in milliseconds, and gives it a header of its own. The source may
/// still be recording: the length that its header names doesn't count.
Result CopyWavSpan(const std::filesystem::path& source, std::int64_t from, std::int64_t to,
                   const std::filesystem::path& target);

/// Everything that a division leaves in its folder, as values: any thread can write it.
struct DivisionFiles {
  std::filesystem::path path;  ///< of the transcript; the others have its name
  TranscriptData text;
  struct Audio {
    std::filesystem::path recording;
    std::int64_t from = 0;
    std::int64_t to = 0;
  };
  std::optional<Audio> audio;
  std::optional<std::vector<DixEntry>> dictionary;

  Result Write();
};

}  // namespace quorvex
