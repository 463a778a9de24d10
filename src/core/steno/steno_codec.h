#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "core/steno/steno.h"
#include "core/steno/steno_layouts.h"

namespace quorvex {

// The two parts of the code behind steno.h: layouts in which letters name keys, and the text
// layout.

/// The 48 bits of a stroke as one number. Bit 0 of the stroke is the highest.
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

/// A steno keyboard with tables for reading and writing strokes quickly.
class KeyedLayout {
 public:
  explicit KeyedLayout(const StenoLayout& layout);

  /// Reads one stroke. False when no character of the text names a key of this keyboard and it
  /// isn't "-".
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
  KeyBits named_keys_ = 0;  ///< keys that have a letter, and the number bar
  KeyBits centre_keys_ = 0;
  /// The key that a character names, for each place in the key order from which it is looked for.
  /// The value is the key's bit, plus kWithBar if the number bar is needed.
  std::array<std::array<std::uint8_t, 256>, StenoKeys::kBits> steps_{};
};

const KeyedLayout& FindKeyedLayout(LayoutId id);

/// Whether every character of the text names a key at its place. Conversions skip those that don't,
/// which is helpful while somebody types. In a dictionary from another system, skipping them would
/// give the steno of another entry.
bool IsWholeSteno(LayoutId layout, std::string_view text);

namespace text_layout {

/// Appends the strokes of one word. Each but the last is marked to say that the word goes on.
void Encode(std::string_view word, std::string& run);
std::string Decode(std::string_view run, char separator);

}  // namespace text_layout
}  // namespace quorvex
