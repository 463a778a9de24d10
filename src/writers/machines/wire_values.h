#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "core/steno/steno.h"

namespace quorvex::wire {

/// 0 beyond the end.
constexpr std::uint8_t ByteAt(std::string_view bytes, std::size_t place) {
  return place < bytes.size() ? static_cast<std::uint8_t>(bytes[place]) : 0;
}

/// A number of `size` bytes, the lowest first.
constexpr std::uint64_t NumberAt(std::string_view bytes, std::size_t place, std::size_t size) {
  std::uint64_t number = 0;
  while (size-- > 0) number = number << 8 | ByteAt(bytes, place + size);
  return number;
}

inline std::string NumberBytes(std::uint64_t number, std::size_t size) {
  std::string bytes;
  for (; size > 0; --size, number >>= 8) bytes += static_cast<char>(number & 0xFF);
  return bytes;
}

/// Keys from their first bytes; only the low eight bits of each count.
constexpr StenoKeys Keys(unsigned k0, unsigned k1, unsigned k2, unsigned k3 = 0) {
  return {{static_cast<std::uint8_t>(k0), static_cast<std::uint8_t>(k1),
           static_cast<std::uint8_t>(k2), static_cast<std::uint8_t>(k3)}};
}

/// The keys of three bytes that stand in the order of `StenoKeys`.
constexpr StenoKeys PlainKeys(std::string_view bytes) {
  return Keys(ByteAt(bytes, 0), ByteAt(bytes, 1), ByteAt(bytes, 2));
}

// Bits of `StenoKeys` in the standard layout.
inline constexpr int kNoKey = -1;
inline constexpr int kNumberBar = StenoKeys::kNumberBar;
inline constexpr int kFirstKey = StenoKeys::kFirstKey;

}  // namespace quorvex::wire
