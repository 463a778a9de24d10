#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/files/bytes.h"

namespace quorvex {

using Samples = std::vector<std::int16_t>;  ///< the channels of a frame follow each other

/// How sound is stored: the chunk "fmt " of a WAV file, and a channel's setting.
struct WaveFormat {
  enum Codec { kPcm = 1, kAdpcm = 2, kALaw = 6, kMuLaw = 7, kGsm = 49, kSpeex = 41225 };

  int codec = kPcm;
  int channels = 1;
  std::int64_t rate = 11025;
  std::int64_t bytes_per_second = 11025;
  int block = 1;
  int bits = 8;

  static WaveFormat Plain(int codec, int bits, int channels, int rate);
  static WaveFormat FromBytes(std::string_view bytes);
  std::string ToBytes() const;
  /// Hexadecimal, as the user's file has it; an empty text is the default.
  static WaveFormat FromSetting(std::string_view text);
  std::string ToSetting() const;

  /// Whether every sample stands by itself: such a file can be recorded, appended to and entered
  /// anywhere.
  bool IsPlain() const;
  /// This format if it is plain, else the plain one to record in.
  WaveFormat ForRecording() const;
  /// "PCM, mono, 37mb/hour"
  std::string Describe() const;

  // For plain formats only.
  std::int64_t BytesOf(std::int64_t ms) const { return ms * rate / 1000 * block; }
  std::int64_t MillisecondsOf(std::int64_t bytes) const { return bytes / block * 1000 / rate; }
  char SilenceByte() const;
  Samples Decode(std::string_view bytes) const;

  bool operator==(const WaveFormat&) const = default;
};

}  // namespace quorvex
