#include "interchange/other_systems/english_keys.h"

#include "core/steno/steno_codec.h"
#include "core/text/strings.h"
#include "interchange/other_systems/byte_cursor.h"

namespace quorvex {
namespace {

constexpr int kKeyCount = 22;
constexpr int kKeysInBank = 6;
constexpr int kBanks = 4;
constexpr std::uint8_t kBankBits = 0xC0;
constexpr std::uint8_t kSixBits = 0x3F;

/// The bit of a key. Key 0 is the left S.
constexpr EnglishKeys KeyNumber(int key) { return EnglishKeys{1} << (kKeyCount - 1 - key); }

/// The bit of a key by its bank. The number bar follows the last key.
constexpr EnglishKeys KeyOfBank(int bank, int bit) {
  const int key = bank * kKeysInBank + bit;
  return key < kKeyCount ? KeyNumber(key) : key == kKeyCount ? kNumberBarKeyBit : 0;
}

std::string PackKeyBanks(EnglishKeys keys) {
  if (keys & kCommandKeyBit) return "\x80";
  std::string bytes;
  for (int bank = 0; bank < kBanks; ++bank) {
    int bits = 0;
    for (int bit = 0; bit < kKeysInBank; ++bit) {
      if (keys & KeyOfBank(bank, bit)) bits |= 1 << bit;
    }
    if (bits != 0) bytes += static_cast<char>(bank << kKeysInBank | bits);
  }
  return bytes;
}

}  // namespace

EnglishKeys KeysInOrder(std::string_view bytes) {
  return JoinKeyBytes(ByteAt(bytes, 0), ByteAt(bytes, 1), ByteAt(bytes, 2));
}

EnglishKeys KeysOfSixBitBytes(std::string_view bytes) {
  EnglishKeys keys = 0;
  for (std::size_t i = 0; i < 4; ++i) keys = keys << 6 | (ByteAt(bytes, i) & kSixBits);
  return keys;
}

EnglishKeys KeysOfOmniCatBytes(std::string_view bytes) {
  const EnglishKeys bits = KeysInOrder(bytes);
  return bits >> 2 | (bits & 1 ? kCommandKeyBit : 0) | (bits & 2 ? kNumberBarKeyBit : 0);
}

EnglishKeys KeysOfTomCatBytes(std::string_view bytes) {
  const unsigned a = ByteAt(bytes, 0), b = ByteAt(bytes, 1), c = ByteAt(bytes, 2);
  return JoinKeyBytes((a | (c & 0x80)) >> 1,
                      a << 7 | (b & 0x60) | (b & 0x80) >> 3 | (b & 0x1E) >> 1, b << 7 | (c & 0x7F));
}

std::vector<EnglishKeys> UnpackKeyBanks(std::string_view bytes) {
  std::vector<EnglishKeys> strokes;
  EnglishKeys keys = 0;
  const auto end_stroke = [&] {
    if (keys != 0) strokes.push_back(keys);
    keys = 0;
  };
  int last_bank = -1;
  for (const std::uint8_t byte : bytes) {
    const int bank = byte >> kKeysInBank;
    const bool is_command = byte == 0x40 || byte == 0x80;
    if (byte == 0 || is_command || bank <= last_bank) end_stroke();
    if (is_command) strokes.push_back(kCommandKeyBit | kNumberBarKeyBit);
    for (int bit = 0; bit < kKeysInBank; ++bit) {
      if (byte & 1 << bit) keys |= KeyOfBank(bank, bit);
    }
    last_bank = bank;
  }
  end_stroke();
  return strokes;
}

std::string StenoTextToPackedKeys(std::string_view steno) {
  std::string packed;
  for (const EnglishKeys keys : ReadEnglishSteno(steno)) {
    const std::string stroke = PackKeyBanks(keys);
    if (stroke.empty()) continue;
    const bool would_join =
        !packed.empty() && (packed.back() & kBankBits) < (stroke.front() & kBankBits);
    if (would_join) packed += '\0';
    packed += stroke;
  }
  return packed;
}

StenoKeys ToStenoKeys(EnglishKeys keys) { return FromBits(KeyBits{keys} << 24); }

std::vector<EnglishKeys> ReadEnglishSteno(std::string_view steno) {
  std::vector<EnglishKeys> strokes;
  for (const std::string& text : SplitString(steno, '/')) {
    const std::string keys = StenoTextToKeys(text, kStandardLayout);
    strokes.push_back(text.starts_with('M') ? kCommandKeyBit : KeysInOrder(keys));
  }
  return strokes;
}

std::string KeyBytesToSteno(EnglishKeys keys) {
  constexpr int kFirstVowel = 7;
  constexpr EnglishKeys kVowels = 0x007C00;
  if (keys & kCommandKeyBit) return "M" + HexText(keys, 6);
  const bool has_bar = (keys & kNumberBarKeyBit) != 0;
  const std::string_view letters = has_bar ? "12K3W4R50*EU6R7B8G9SDZ" : "STKPWHRAO*EUFRPBLGTSDZ";
  std::string text = has_bar ? "#" : "";
  for (int key = 0; key < kKeyCount; ++key) {
    if (key == kFirstVowel && (keys & kVowels) == 0) text += '-';
    if (keys & KeyNumber(key)) text += letters[key];
  }
  return text;
}

std::string KeyBytesToSteno(const std::vector<EnglishKeys>& strokes) {
  std::string text;
  for (const EnglishKeys keys : strokes) {
    if (!text.empty()) text += '/';
    text += KeyBytesToSteno(keys);
  }
  return text;
}

}  // namespace quorvex
