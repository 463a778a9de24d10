#include "core/steno/steno_codec.h"

#include <algorithm>
#include <bit>
#include <vector>

#include "core/text/chars.h"

namespace quorvex {
namespace {

constexpr std::uint8_t kWithBar = 0x40;
constexpr std::uint8_t kBitMask = 0x3F;
constexpr KeyBits kCommandOnly = BitOf(0);

constexpr int HexValue(unsigned char c) {
  if (c >= '0' && c <= '9') return c - '0';
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  return -1;
}

/// Reads a stroke in hexadecimal digits behind an "M": a command stroke, or one with keys that have
/// no letter. 4 digits are bytes 1 and 2, 6 are bytes 0 to 2, 12 are all.
bool ReadHexStroke(std::string_view piece, KeyBits& keys) {
  if (piece.empty() || (piece[0] != 'M' && piece[0] != 'm')) return false;
  piece.remove_prefix(1);
  if (piece.size() != 4 && piece.size() != 6 && piece.size() != 12) return false;
  if (!ReadHex(piece, keys)) return false;
  if (piece.size() == 4) keys = keys << 24 | kCommandOnly;
  if (piece.size() == 6) keys <<= 24;
  return true;
}

std::string HexStroke(KeyBits keys) {
  const KeyBits code = keys & ~kCommandOnly;
  const bool is_command = keys != code && (code & ~(KeyBits{0xFFFF} << 24)) == 0;
  return is_command ? "M" + HexText(code >> 24, 4) : "M" + HexText(keys, 12);
}

}  // namespace

bool ReadHex(std::string_view text, KeyBits& bits) {
  bits = 0;
  for (const unsigned char c : text) {
    const int value = HexValue(c);
    if (value < 0) return false;
    bits = bits << 4 | static_cast<KeyBits>(value);
  }
  return true;
}

std::string HexText(KeyBits bits, int digits) {
  std::string text(digits, '0');
  for (int i = digits; i-- > 0; bits >>= 4) text[i] = "0123456789ABCDEF"[bits & 15];
  return text;
}

KeyedLayout::KeyedLayout(const StenoLayout& layout) : layout_(layout) {
  const int count = static_cast<int>(layout.letters.size());
  named_keys_ = BitOf(StenoKeys::kNumberBar);
  for (int key = 0; key < count; ++key) {
    if (layout.letters[key] != ' ') named_keys_ |= BitOf(key + StenoKeys::kFirstKey);
    if (key >= layout.first_centre && key <= layout.last_centre) {
      centre_keys_ |= BitOf(key + StenoKeys::kFirstKey);
    }
  }
  // The table is filled from the last place to the first. Each place starts with a copy of the one
  // behind it. Letters come before digits that need the number bar.
  for (int key = count - 1; key >= 0; --key) {
    auto& step = steps_[key];
    step = steps_[key + 1];
    const auto bit = static_cast<std::uint8_t>(key + StenoKeys::kFirstKey);
    const auto number = static_cast<unsigned char>(layout.numbers[key]);
    const auto letter = static_cast<unsigned char>(layout.letters[key]);
    if (IsDigitOfBar(key) && (step[number] == 0 || (step[number] & kWithBar) != 0)) {
      step[number] = bit | kWithBar;
    }
    if (letter == ' ') continue;
    step[letter] = bit;
    step[ToLowerChar(letter)] = bit;
  }
}

bool KeyedLayout::Encode(std::string_view text, KeyBits& keys) const {
  if (ReadHexStroke(text, keys)) return true;
  keys = 0;
  int place = 0;
  bool has_dash = false;
  for (const unsigned char c : text) {
    if (c == '-') {
      has_dash = true;
      if (place < layout_.first_centre) place = layout_.first_centre;
    } else if (c == '#') {
      keys |= BitOf(StenoKeys::kNumberBar);
    } else if (const std::uint8_t step = steps_[place][c]; step != 0) {
      const int bit = step & kBitMask;
      keys |= BitOf(bit);
      if ((step & kWithBar) != 0) keys |= BitOf(StenoKeys::kNumberBar);
      place = bit - StenoKeys::kFirstKey + 1;
    }
  }
  return keys != 0 || has_dash;
}

bool KeyedLayout::ReadsWhole(std::string_view text) const {
  KeyBits keys = 0;
  if (ReadHexStroke(text, keys)) return true;
  if (!Encode(text, keys)) return false;
  const auto named = std::ranges::count_if(text, [](char c) { return c != '-' && c != '#'; });
  return named == std::popcount(keys & ~BitOf(StenoKeys::kNumberBar));
}

std::string KeyedLayout::CompactText(KeyBits keys) const {
  if ((keys & ~named_keys_) != 0) return HexStroke(keys);
  const bool bar = (keys & BitOf(StenoKeys::kNumberBar)) != 0;
  const std::string_view names = bar ? layout_.numbers : layout_.letters;
  const bool needs_dash = (keys & centre_keys_) == 0;
  bool shows_digit = false;
  std::string text;
  for (int key = 0; key < static_cast<int>(names.size()); ++key) {
    if (needs_dash && key == layout_.first_centre) text += '-';
    if ((keys & BitOf(key + StenoKeys::kFirstKey)) == 0) continue;
    text += names[key];
    if (IsDigitOfBar(key)) shows_digit = true;
  }
  if (bar && !shows_digit) text.insert(text.begin(), '#');
  return text;
}

std::string KeyedLayout::TapeText(KeyBits keys) const {
  const bool bar = (keys & BitOf(StenoKeys::kNumberBar)) != 0;
  const std::string_view names = bar ? layout_.numbers : layout_.letters;
  bool shows_digit = false;
  std::string text(layout_.columns, ' ');
  for (int key = 0; key < layout_.columns; ++key) {
    if ((keys & BitOf(key + StenoKeys::kFirstKey)) == 0) continue;
    text[key] = names[key];
    if (IsDigitOfBar(key)) shows_digit = true;
  }
  if (bar && !shows_digit) {
    if (const auto free = text.find(' '); free != std::string::npos) text[free] = '#';
  }
  return text;
}

const KeyedLayout& FindKeyedLayout(LayoutId id) {
  static const std::vector<KeyedLayout> layouts(StenoLayouts().begin(), StenoLayouts().end());
  for (const KeyedLayout& layout : layouts) {
    if (layout.layout().id == id) return layout;
  }
  return layouts.front();
}

}  // namespace quorvex
