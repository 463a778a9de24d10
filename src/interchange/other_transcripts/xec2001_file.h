#pragma once

#include <cstddef>
#include <cstdint>

namespace quorvex::xec {

// A transcript of XEC-2001 is a header, then units of a block of text and an index of its strokes.
//
// In the index a word is a byte that counts its text, then three bytes for each stroke. The top bit
// of a word's first stroke is that of the next word's count, and differs from that of its further
// strokes. Counts above 63 keep their lower byte in a list at the end of the index.

inline constexpr std::size_t kHeaderSize = 1024;
inline constexpr std::size_t kTextSize = 8192;
inline constexpr std::size_t kIndexSize = 4096;
inline constexpr std::size_t kOverflowStart = 4048;
inline constexpr std::size_t kTrailerStart = 4088;
inline constexpr std::size_t kStrokeBytes = 3;

inline constexpr std::uint8_t kWordMarker = 0x80;
inline constexpr std::uint8_t kLongCount = 0x40;
inline constexpr std::uint8_t kCountBits = 0x3F;
inline constexpr std::uint8_t kUnderlined = 0x80;

inline constexpr char kPageCommand = 0x0B;
inline constexpr char kCommand = 0x15;
inline constexpr char kTextEnd = 0x1A;

}  // namespace quorvex::xec
