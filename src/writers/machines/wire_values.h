#pragma once

#include <cstdint>
#include <string_view>

#include "core/files/bytes.h"
#include "core/steno/steno.h"

namespace quorvex::wire {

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
