#pragma once

#include <cstdint>
#include <string_view>

namespace quorvex {

/// CRC-16 with the polynomial 0x8005 taken from its low end, as steno machines use it. 0 for
/// nothing.
std::uint16_t Crc16(std::string_view bytes);

}  // namespace quorvex
