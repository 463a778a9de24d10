#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "settings/keys/played_keys.h"

namespace quorvex {

/// The keyboard as other programs see it.
class KeySink {
 public:
  virtual ~KeySink() = default;

  /// Presses keys and characters, without the modifiers that the user holds. Returns how many it
  /// has taken; the rest is to be offered again in a moment.
  virtual std::size_t Type(std::span<const PlayedKey> keys) = 0;

  /// The window that has the keyboard, to give that back after a question of ours.
  virtual std::uintptr_t GetFocus() = 0;
  virtual void SetFocus(std::uintptr_t window) = 0;
};

/// None on a desktop that allows no such thing.
std::unique_ptr<KeySink> OpenKeySink();

}  // namespace quorvex
