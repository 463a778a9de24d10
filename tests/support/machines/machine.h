#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

using Recording = std::vector<StenoKeys>;

/// What a steno machine says and answers, independent of the cable. These classes share no code
/// with the drivers that they test.
class SimulatedMachine {
 public:
  virtual ~SimulatedMachine() = default;

  /// Writes a stroke, as the reporter does.
  virtual void Press(const StenoKeys&) {}
  /// Adds a recording to the machine's memory or cassette.
  void Store(Recording recording) { recordings_.push_back(std::move(recording)); }

  /// Takes the bytes of one transfer from the computer.
  virtual void Hear(std::string_view bytes) {
    for (const unsigned char byte : bytes) HearByte(byte);
  }
  /// Called when no byte has passed in either direction for a while.
  virtual void OnSilence() {}
  /// Whether strokes that are pressed now are sent to the computer.
  virtual bool IsLive() const { return true; }

  /// Stray bytes that may stand between two frames and must not be read as a stroke.
  virtual std::string Noise() const { return {}; }
  /// What the machine has sent since the last call.
  std::vector<std::string> TakeFrames() { return std::exchange(frames_, {}); }

 protected:
  virtual void HearByte(std::uint8_t) {}
  void Send(std::string frame) { frames_.push_back(std::move(frame)); }

  std::vector<Recording> recordings_;

 private:
  std::vector<std::string> frames_;
};

/// A string of the low byte of each value.
template <class... Value>
std::string LineBytes(Value... value) {
  return {static_cast<char>(value)...};
}

/// Whether a key is down. Keys are counted from the highest bit of the first byte.
inline bool IsKeyDown(const StenoKeys& keys, int bit) {
  return keys.bytes[bit / 8] & 0x80 >> bit % 8;
}

/// Packs 24 keys into four bytes with six keys each.
inline std::string SixBitBytes(const StenoKeys& keys, int high_bits) {
  const int all = keys.bytes[0] << 16 | keys.bytes[1] << 8 | keys.bytes[2];
  std::string bytes;
  for (int shift = 18; shift >= 0; shift -= 6) bytes += LineBytes(high_bits | (all >> shift & 63));
  return bytes;
}

inline int MirroredByte(int byte) {
  int mirrored = 0;
  for (int bit = 0; bit < 8; ++bit) mirrored = mirrored << 1 | (byte >> bit & 1);
  return mirrored;
}

}  // namespace quorvex
