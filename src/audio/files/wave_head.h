#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>

#include "audio/files/wave_format.h"

namespace quorvex {

/// Where the sound of a WAV file lies.
struct WaveHead {
  WaveFormat format;
  std::int64_t start = 0;
  /// In bytes. The sizes that the file states count only when they agree with its length: after a
  /// crash they are too small, and beyond 4 GB they can't be right.
  std::int64_t length = 0;
};

/// Nothing for a file that is missing or no WAV file.
std::optional<WaveHead> ReadWaveHead(const std::filesystem::path& file);

}  // namespace quorvex
