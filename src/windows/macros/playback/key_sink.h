#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "settings/keys/played_keys.h"

namespace quorvex {

/// Types into other programs, which see it as a keyboard.
class KeySink {
 public:
  virtual ~KeySink() = default;

  /// Types keys and characters; modifiers that the user is holding don't affect them. Returns how
  /// many were typed; the caller has to try the rest again after a moment.
  virtual std::size_t Type(std::span<const PlayedKey> keys) = 0;

  /// The window that has the keyboard, so that it can be given back after one of our dialogs.
  virtual std::uintptr_t GetFocus() = 0;
  virtual void SetFocus(std::uintptr_t window) = 0;
};

/// The way to type on this desktop; null if it doesn't allow that.
std::unique_ptr<KeySink> OpenKeySink();

}  // namespace quorvex
