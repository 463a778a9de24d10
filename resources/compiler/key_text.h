#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace resources {

/// Modifiers as in quorvex::KeyStroke, and a Windows virtual-key code.
struct Key {
  std::uint8_t modifiers = 0;
  std::uint8_t code = 0;

  auto operator<=>(const Key&) const = default;
};

/// Reads a key such as "Ctrl+Shift+F5", "PgUp" or "Ctrl+\"; nothing when there is no such key.
std::optional<Key> ParseKey(std::string_view text);

}  // namespace resources
