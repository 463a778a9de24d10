#pragma once

#include <cstdint>
#include <string_view>

namespace quorvex {

/// CRC-16 with the polynomial 0x8005 taken from its low end, as steno machines use it. It is 0 for
/// no bytes.
std::uint16_t Crc16(std::string_view bytes);

}  // namespace quorvex
