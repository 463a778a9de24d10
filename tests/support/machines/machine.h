#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

using Recording = std::vector<StenoKeys>;

/// What a steno machine says and answers, apart from any cable. None of these classes shares code
/// with the driver that it is there to test.
class SimulatedMachine {
 public:
  virtual ~SimulatedMachine() = default;

  /// The reporter presses keys.
  virtual void Press(const StenoKeys&) {}
  /// What the machine has in its memory or on its cassette.
  void Store(Recording recording) { recordings_.push_back(std::move(recording)); }

  /// One transfer from the computer.
  virtual void Hear(std::string_view bytes) {
    for (const unsigned char byte : bytes) HearByte(byte);
  }
  /// A while has passed without a byte in either direction.
  virtual void OnSilence() {}
  /// Whether strokes that are pressed now will get to the computer.
  virtual bool IsLive() const { return true; }

  /// Bytes that may stand between two frames without meaning a stroke.
  virtual std::string Noise() const { return {}; }
  /// What the machine has said since the last call.
  std::vector<std::string> TakeFrames() { return std::exchange(frames_, {}); }

 protected:
  virtual void HearByte(std::uint8_t) {}
  void Send(std::string frame) { frames_.push_back(std::move(frame)); }

  std::vector<Recording> recordings_;

 private:
  std::vector<std::string> frames_;
};

/// The low byte of each value.
template <class... Value>
std::string LineBytes(Value... value) {
  return {static_cast<char>(value)...};
}

/// Whether a key is down, counted from the highest bit of the first byte.
inline bool IsKeyDown(const StenoKeys& keys, int bit) {
  return keys.bytes[bit / 8] & 0x80 >> bit % 8;
}

/// Twenty-four keys as four bytes of six.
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
