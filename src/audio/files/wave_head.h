#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>

#include "audio/files/wave_format.h"

namespace quorvex {

/// Where the sound of a WAV file lies.
struct WaveHead {
  WaveFormat format;
  std::string description;  ///< of the format: the whole chunk "fmt "
  std::int64_t start = 0;
  /// The length of the sound in bytes. The sizes that the file states count only when they agree
  /// with its length: after a crash they are too small, and beyond 4 GB they can't be right.
  std::int64_t length = 0;

  /// The head of another file that gets so many bytes of this sound.
  std::string MakeFor(std::int64_t bytes) const;
};

/// Nothing for a file that is missing or no WAV file.
std::optional<WaveHead> ReadWaveHead(const std::filesystem::path& file);

}  // namespace quorvex
