#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// A shortcut as user files store it.
struct Accelerator {
  enum Flag : std::uint8_t {
    kVirtualKey = 0x01,
    kNoInvert = 0x02,
    kShift = 0x04,
    kCtrl = 0x08,
    kAlt = 0x10,
  };

  std::uint8_t flags = kVirtualKey;
  std::uint16_t key = 0;
  std::uint16_t command = 0;

  bool SameKeys(const Accelerator& other) const {
    return key == other.key && (flags & ~kNoInvert) == (other.flags & ~kNoInvert);
  }
  bool operator==(const Accelerator&) const = default;
};

enum class KeyTable { kStandard = 0, kLetterkeys = 1 };

/// One keystroke of a macro: a virtual key with its modifiers, or a command.
struct MacroKey {
  static constexpr std::uint16_t kCommand = 0x80;  ///< `key` is a command id, from 0x8000 on

  std::uint16_t key = 0;
  std::uint16_t flags = 0;  ///< Accelerator::kShift, kCtrl and kAlt, or kCommand

  bool operator==(const MacroKey&) const = default;
};

/// A named sequence of keystrokes and commands that runs as a command of its own.
struct CMacro {
  static constexpr int kFirstCommand = 10000;
  static constexpr int kLastCommand = 19999;

  std::string name;  ///< holds no "/"
  std::int32_t command = 0;
  std::int32_t value = 0;  ///< of no use to this program, but kept in the file
  std::vector<MacroKey> keys;

  /// The stored form, such as "Speaker A/10003/0/0841": name, command, value and keystrokes.
  static CMacro FromText(std::string_view text);
  std::string ToText() const;

  bool operator==(const CMacro&) const = default;
};

}  // namespace quorvex
