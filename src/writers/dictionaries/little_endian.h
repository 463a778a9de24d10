#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace quorvex::little_endian {

// Numbers in the writers' files, the lowest byte first.

inline constexpr std::size_t kByte = 1;
inline constexpr std::size_t kShort = 2;
inline constexpr std::size_t kLong = 4;

/// Writes a number over bytes, which have to be there.
inline void Put(std::string& bytes, std::size_t at, std::size_t size, std::uint64_t value) {
  for (std::size_t i = 0; i < size; ++i) bytes[at + i] = static_cast<char>(value >> (8 * i));
}

inline void Append(std::string& bytes, std::size_t size, std::uint64_t value) {
  for (std::size_t i = 0; i < size; ++i) bytes += static_cast<char>(value >> (8 * i));
}

/// Bytes behind the end count as 0.
inline std::uint32_t Get(std::string_view bytes, std::size_t at, std::size_t size) {
  std::uint32_t value = 0;
  for (std::size_t i = 0; i < size && at + i < bytes.size(); ++i) {
    value |= std::uint32_t{static_cast<std::uint8_t>(bytes[at + i])} << (8 * i);
  }
  return value;
}

}  // namespace quorvex::little_endian
