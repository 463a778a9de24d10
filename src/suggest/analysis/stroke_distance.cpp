#include <algorithm>
#include <bit>

#include "suggest/analysis/untran_analyzer.h"

namespace quorvex {
namespace {

constexpr int kByteBits = 8;

unsigned ByteAt(std::string_view keys, std::size_t index) {
  return index < keys.size() ? static_cast<unsigned char>(keys[index]) : 0u;
}

/// The distance in keys from `bit` to the nearest other key that is pressed; `none` when there is
/// no other.
int GapToNeighbour(std::string_view keys, int bit, int none) {
  const int byte = bit / kByteBits;
  const int place = bit % kByteBits;
  const int size = static_cast<int>(keys.size());
  int gap = -1;
  for (int i = std::min(byte, size - 1); i >= 0 && gap < 0; --i) {
    const unsigned before = ByteAt(keys, i) & (i == byte ? 0xFF00u >> place : 0xFFu);
    if (before != 0) gap = bit - (i * kByteBits + kByteBits - 1 - std::countr_zero(before));
  }
  for (int i = byte; i < size; ++i) {
    const auto behind =
        static_cast<unsigned char>(ByteAt(keys, i) & (i == byte ? 0x7Fu >> place : 0xFFu));
    if (behind == 0) continue;
    const int ahead = i * kByteBits + std::countl_zero(behind) - bit;
    return gap < 0 ? ahead : std::min(gap, ahead);
  }
  return gap < 0 ? none : gap;
}

}  // namespace

int UntranAnalyzer::StrokeDistance(std::string_view meant, std::string_view written, bool shorter) {
  constexpr int kScale = 200;
  constexpr int kExtraKey = 10;
  constexpr int kMissingKey = 15;
  constexpr int kLeastGap = 5;  // added for every wrong key, wherever it lies

  const std::size_t length =
      shorter ? std::min(meant.size(), written.size()) : std::max(meant.size(), written.size());
  std::int64_t cost = 0;
  int keys = 0;
  for (std::size_t i = 0; i < length; ++i) {
    const unsigned first = ByteAt(meant, i);
    const unsigned second = ByteAt(written, i);
    keys += std::popcount(first) + std::popcount(second);
    for (unsigned wrong = first ^ second; wrong != 0; wrong &= wrong - 1) {
      const int low = std::countr_zero(wrong);
      const int bit = static_cast<int>(i) * kByteBits + kByteBits - 1 - low;
      // Keys that lie side by side on the machine may be two places apart in the order of keys, so
      // one place and two places cost the same.
      const int gap = GapToNeighbour(meant, bit, static_cast<int>(length) * kByteBits);
      cost += (std::max(gap - 1, 1) + kLeastGap) * ((first >> low & 1) ? kMissingKey : kExtraKey);
    }
  }
  return static_cast<int>(cost * kScale / (keys + 1));
}

}  // namespace quorvex
