#pragma once

#include <array>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace quorvex {

/// The steno keyboard or theory for which a stroke was written, as files store it. An id that isn't
/// in the table of layouts has the keys of the English keyboard; 9 stands for strokes that hold
/// letters of a text instead of keys.
using LayoutId = std::uint8_t;

inline constexpr LayoutId kStandardLayout = 0;
inline constexpr LayoutId kTextLayout = 9;
inline constexpr LayoutId kExtendedLayout = 10;

/// The keys of one stroke. Bit b is in byte b / 8, with the mask 0x80 >> (b % 8). Bit 0 marks a
/// command stroke, bit 1 is the number bar; from bit 2 on there are the keys in the order of the
/// layout.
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

/// The time of day of a stroke. Notes files have frames, 0 to 29, in place of the hundredths.
struct StrokeTime {
  std::uint8_t hour = 0;
  std::uint8_t minute = 0;
  std::uint8_t second = 0;
  std::uint8_t hundredths = 0;

  auto operator<=>(const StrokeTime&) const = default;
};

/// One stroke and the keyboard for which it was written.
struct StenoStroke {
  std::uint8_t flags = 0;
  LayoutId layout = kStandardLayout;
  StenoKeys keys;

  auto operator<=>(const StenoStroke&) const = default;
};

/// A stroke with its time, as writers queue it, notes files store it and the translator reads it.
struct TimedStroke {
  StenoStroke stroke;
  StrokeTime time;
  std::int32_t milliseconds = 0;  ///< audio position or elapsed time

  auto operator<=>(const TimedStroke&) const = default;
};

static_assert(sizeof(StenoStroke) == 8 && sizeof(TimedStroke) == 16,
              "files and links carry these records byte for byte");

/// In place of the milliseconds of a stroke that has come from another job: this one's recording
/// hasn't heard it. For whoever doesn't know that, it was ten days before the recording began.
inline constexpr std::int32_t kNoSound = -10 * 24 * 3'600'000;
/// What is added is its place in the recording of that job, which is less than a day.
inline constexpr bool HasSound(std::int32_t milliseconds) {
  return milliseconds < kNoSound || milliseconds >= kNoSound / 10 * 9;
}
inline constexpr std::int32_t LeaveSound(std::int32_t milliseconds) {
  if (!HasSound(milliseconds)) return milliseconds;
  return milliseconds >= 0 && milliseconds < -kNoSound / 10 ? kNoSound + milliseconds : kNoSound;
}
/// What is shown as the elapsed time of a stroke.
inline constexpr std::int32_t ShownElapsed(std::int32_t milliseconds) {
  return HasSound(milliseconds) ? milliseconds : 0;
}

/// A run of strokes is stored in a string, six bytes for each, as in dictionary keys.
inline constexpr std::size_t kKeyBytes = 6;

std::string KeyBytes(const StenoKeys& keys);
void AppendKeys(std::string& run, const StenoKeys& keys);
inline std::size_t StrokeCount(std::string_view run) { return run.size() / kKeyBytes; }
/// The stroke at an index of a run; an empty one if the run is shorter.
StenoKeys KeysAt(std::string_view run, std::size_t index);

/// Converts steno text to a run of strokes. In every layout "/" and blanks separate strokes, and
/// nothing between two of them gives no stroke. The text that KeysToStenoText writes for any stroke
/// always gives the same 48 bits again.
std::string EncodeStenoText(LayoutId layout, std::string_view text);
inline std::string StenoTextToKeys(std::string_view text, LayoutId layout) {
  return EncodeStenoText(layout, text);
}

/// Converts a run of strokes to compact steno text with separators between them. In the text layout
/// a word may take several strokes, which are joined without one.
std::string KeysToStenoText(LayoutId layout, std::string_view run, char separator = '/');

enum class StenoForm {
  kTape = 0,             ///< every key of the layout in a column of its own
  kCompact = 1,          ///< as KeysToStenoText writes it
  kPhonetic = 2,         ///< spelled by the user's phonetics table, in the first way
  kPhoneticChecked = 3,  ///< spelled in the first way that the speller knows
};
std::string StrokeToStenoText(const StenoStroke& stroke, StenoForm form = StenoForm::kCompact);

/// One stroke as compact text.
std::string StrokeText(LayoutId layout, const StenoKeys& keys);

/// A single stroke with all characters of the text, as if each had been typed into the stroke entry
/// window: a letter presses its key, a digit its key and the number bar.
StenoKeys DigitsToNumberStroke(std::string_view text, LayoutId layout);

/// The properties of a layout.
struct LayoutInfo {
  int key_count;         ///< keys with a column on the tape, which are the bits from 2 on
  int first_centre_key;  ///< a "-" stands before this key when no centre key is down
  bool has_digits;       ///< the number bar makes digits of some keys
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
