#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace quorvex {

// Numbers in files and messages, the lowest byte first.

/// The byte at this place; 0 beyond the end.
constexpr std::uint8_t ByteAt(std::string_view bytes, std::size_t place) {
  return place < bytes.size() ? static_cast<std::uint8_t>(bytes[place]) : 0;
}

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

}  // namespace quorvex
