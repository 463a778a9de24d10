#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "core/steno/steno.h"
#include "core/steno/steno_layouts.h"

namespace quorvex {

// The two halves of the codec behind steno.h: keys by letters, and the text layout.

/// The 48 bits of a stroke as one number, bit 0 of the stroke in front.
using KeyBits = std::uint64_t;

constexpr KeyBits BitOf(int bit) { return KeyBits{1} << (StenoKeys::kBits - 1 - bit); }

constexpr KeyBits ToBits(const StenoKeys& keys) {
  KeyBits bits = 0;
  for (const auto byte : keys.bytes) bits = bits << 8 | byte;
  return bits;
}

constexpr StenoKeys FromBits(KeyBits bits) {
  StenoKeys keys;
  for (std::size_t i = 0; i < keys.bytes.size(); ++i) {
    keys.bytes[i] = static_cast<std::uint8_t>(bits >> (40 - 8 * i));
  }
  return keys;
}

/// Reads hexadecimal digits; false when the text holds anything else.
bool ReadHex(std::string_view text, KeyBits& bits);
std::string HexText(KeyBits bits, int digits);

/// A keyboard with its lookup tables.
class KeyedLayout {
 public:
  explicit KeyedLayout(const StenoLayout& layout);

  /// Reads one stroke; false when the text names no key of this keyboard and isn't "-" either.
  bool Encode(std::string_view text, KeyBits& keys) const;
  /// Whether every character of the text names a key.
  bool ReadsWhole(std::string_view text) const;
  std::string CompactText(KeyBits keys) const;
  std::string TapeText(KeyBits keys) const;

  const StenoLayout& layout() const { return layout_; }
  /// Whether a key shows a digit only because the number bar is down.
  bool IsDigitOfBar(int key) const { return layout_.letters[key] != layout_.numbers[key]; }

 private:
  StenoLayout layout_;
  KeyBits named_keys_ = 0;  ///< with the number bar
  KeyBits centre_keys_ = 0;
  /// For each place in the key order and each character the key it takes: the bit, plus kWithBar.
  std::array<std::array<std::uint8_t, 256>, StenoKeys::kBits> steps_{};
};

const KeyedLayout& FindKeyedLayout(LayoutId id);

/// Whether every character names a key where it stands. Conversions pass over those that don't,
/// which suits typing; in a dictionary from elsewhere the rest would be another entry's steno.
bool IsWholeSteno(LayoutId layout, std::string_view text);

namespace text_layout {

/// Adds the strokes of one word. Every stroke but the last says that the word goes on.
void Encode(std::string_view word, std::string& run);
std::string Decode(std::string_view run, char separator);

}  // namespace text_layout
}  // namespace quorvex
