#include "writers/machines/gemini.h"

#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace wire;

constexpr std::size_t kPacketSize = 6;
constexpr std::uint8_t kStartBit = 0x80;

// clang-format off
/// The number among the 48 keys for each bit of a packet.
constexpr int kExtendedKeys[kPacketSize][8] = {
    {kNoKey,      2,  3,  6,  9, 12,     15,     21},
    {kNoKey,      7,  8, 10, 11, 13,     14,     16},
    {kNoKey,     17, 19, 20, 24, 25, kNoKey, kNoKey},
    {kNoKey, kNoKey, 26, 27, 30, 31,     33,     34},
    {kNoKey,     36, 37, 39, 40, 42,     43,     45},
    {kNoKey,      1, 32, 35, 38, 41,     44,     46},
};
// clang-format on

StenoKeys ExtendedKeys(std::string_view packet, const WriterOptions& options) {
  StenoKeys keys;
  for (std::size_t byte = 0; byte < kPacketSize; ++byte) {
    for (int bit = 0; bit < 8; ++bit) {
      const int key = kExtendedKeys[byte][bit];
      if (key != kNoKey && (ByteAt(packet, byte) & 0x80 >> bit))
        keys.Set(options.ExtendedKeyBit(key));
    }
  }
  return keys;
}

/// The machine has several number keys, two S and four stars.
StenoKeys StandardKeys(std::string_view packet) {
  const auto p = [&](std::size_t place) { return unsigned{ByteAt(packet, place)}; };
  const bool number = (p(0) & 0x3F) || (p(5) & 0x7E);
  const bool s = p(1) & 0x60;
  const bool star = (p(2) & 0x0C) || (p(3) & 0x30);
  return Keys((p(0) & 0x40) << 1 | number << 6 | s << 5 | (p(1) & 0x1F),
              (p(2) & 0x70) << 1 | star << 4 | (p(3) & 0x0F), p(4) << 1 | (p(5) & 0x01),
              (p(0) & 0x60) << 1);
}

}  // namespace

/// The next packet's start ends one that was cut, so a byte that is late over the air costs
/// nothing.
void CWriterGM::Listen() {
  std::string packet;
  while (const auto byte = AwaitByte(kIdle)) {
    if (*byte & kStartBit) {
      packet.clear();
    } else if (packet.empty()) {
      continue;
    }
    packet += static_cast<char>(*byte);
    if (packet.size() == kPacketSize) return AddPacket(packet);
  }
}

void CWriterGM::AddPacket(std::string_view packet) {
  if (options_.layout == kExtendedLayout) return AddStroke(ExtendedKeys(packet, options_));
  if (const StenoKeys keys = StandardKeys(packet); !keys.IsEmpty()) AddStroke(keys);
}

}  // namespace quorvex
