#pragma once

#include <array>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace quorvex {

/// The steno keyboard or theory of a stroke, as stored in files. Ids without a key table of
/// their own use the English keys; 9 is the text mode that packs letters in place of keys.
using LayoutId = std::uint8_t;

inline constexpr LayoutId kStandardLayout = 0;
inline constexpr LayoutId kTextLayout = 9;
inline constexpr LayoutId kExtendedLayout = 10;

/// The key set of one stroke: bit b is byte b / 8, mask 0x80 >> (b % 8). Bit 0 marks a command
/// stroke, bit 1 is the number bar, the keys follow in layout order from bit 2 on.
struct StenoKeys {
  std::array<std::uint8_t, 6> bytes{};

  static constexpr int kBits = 48;
  static constexpr int kNumberBar = 1;
  static constexpr int kFirstKey = 2;

  constexpr bool Test(int bit) const {
    return bit >= 0 && bit < kBits && (bytes[bit / 8] & (0x80 >> (bit % 8))) != 0;
  }
  constexpr void Set(int bit, bool on = true) {
    if (bit < 0 || bit >= kBits) return;
    const std::uint8_t mask = 0x80 >> (bit % 8);
    bytes[bit / 8] = on ? bytes[bit / 8] | mask : bytes[bit / 8] & ~mask;
  }
  constexpr bool IsEmpty() const { return bytes == std::array<std::uint8_t, 6>{}; }
  constexpr bool IsCommand() const { return Test(0); }
  constexpr bool HasNumberBar() const { return Test(kNumberBar); }

  auto operator<=>(const StenoKeys&) const = default;
};

/// Time of day as strokes carry it. Notes files keep frames 0 to 29 in the last byte instead.
struct StrokeTime {
  std::uint8_t hour = 0;
  std::uint8_t minute = 0;
  std::uint8_t second = 0;
  std::uint8_t hundredths = 0;

  auto operator<=>(const StrokeTime&) const = default;
};

/// One stroke with the keyboard it was written on.
struct StenoStroke {
  std::uint8_t flags = 0;
  LayoutId layout = kStandardLayout;
  StenoKeys keys;

  auto operator<=>(const StenoStroke&) const = default;
};

/// The record that writers queue, notes files store and the translator reads.
struct TimedStroke {
  StenoStroke stroke;
  StrokeTime time;
  std::int32_t milliseconds = 0;  ///< audio position or elapsed time

  auto operator<=>(const TimedStroke&) const = default;
};

static_assert(sizeof(StenoStroke) == 8 && sizeof(TimedStroke) == 16,
              "files and links carry these records byte for byte");

/// Dictionary keys and notes hold runs of strokes as bytes, six for each stroke.
inline constexpr std::size_t kKeyBytes = 6;

std::string KeyBytes(const StenoKeys& keys);
void AppendKeys(std::string& run, const StenoKeys& keys);
inline std::size_t StrokeCount(std::string_view run) { return run.size() / kKeyBytes; }
/// The stroke at an index of a run; no keys when the run has no such stroke.
StenoKeys KeysAt(std::string_view run, std::size_t index);

/// Steno text to strokes. "/" and blanks separate strokes in every layout; empty pieces give no
/// stroke. Keys -> text -> keys is the identity for any 48 bits in every layout.
std::string EncodeStenoText(LayoutId layout, std::string_view text);
inline std::string StenoTextToKeys(std::string_view text, LayoutId layout) {
  return EncodeStenoText(layout, text);
}

/// Strokes to compact steno text, joined by the separator. Strokes of the text layout that go on
/// in the next one are joined without it.
std::string KeysToStenoText(LayoutId layout, std::string_view run, char separator = '/');

enum class StenoForm {
  kTape = 0,             ///< every key of the layout in a column of its own
  kCompact = 1,          ///< as KeysToStenoText writes it
  kPhonetic = 2,         ///< letters by the user's phonetic table, first reading
  kPhoneticChecked = 3,  ///< the first reading that the speller knows
};
std::string StrokeToStenoText(const StenoStroke& stroke, StenoForm form = StenoForm::kCompact);

/// Compact text of one stroke.
std::string StrokeText(LayoutId layout, const StenoKeys& keys);

/// One stroke that holds every character of the text as if each had been typed into the stroke
/// entry window: letters press their keys, digits their keys and the number bar.
StenoKeys DigitsToNumberStroke(std::string_view text, LayoutId layout);

/// What other code may ask about a layout.
struct LayoutInfo {
  int key_count;         ///< keys from bit 2 on
  int first_centre_key;  ///< key index before which "-" stands when no centre key is down
  bool has_digits;       ///< the number bar turns keys into digits
};
LayoutInfo GetLayoutInfo(LayoutId layout);

}  // namespace quorvex

template <>
struct std::hash<quorvex::StenoKeys> {
  std::size_t operator()(const quorvex::StenoKeys& keys) const noexcept {
    std::uint64_t value = 0;
    for (const auto byte : keys.bytes) value = value << 8 | byte;
    return static_cast<std::size_t>(value * 0x9E3779B97F4A7C15ull);
  }
};
