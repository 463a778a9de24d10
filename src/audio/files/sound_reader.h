#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>

#include "audio/files/wave_format.h"

namespace quorvex {

/// The sound of a file, whatever its codec.
class SoundReader {
 public:
  virtual ~SoundReader() = default;

  int rate = 0;
  int channels = 0;

  /// Nothing when only the host of a shared session knows the length.
  virtual std::optional<std::int64_t> CountFrames() = 0;
  virtual void Seek(std::int64_t frame) = 0;
  /// Reads up to so many frames. Empty at the end; nothing while the sound has yet to arrive.
  virtual std::optional<Samples> Read(int frames) = 0;
};

/// Opens the sound of a file; null for what can't be read. A file that is still being recorded is
/// read as it grows.
std::unique_ptr<SoundReader> OpenSound(const std::filesystem::path& file);

}  // namespace quorvex
