#pragma once

#include <string_view>

#include "settings/keys/played_keys.h"
#include "windows/frame/services/services.h"

namespace quorvex {

/// Plays the user's macros, and keys into the window that has the keyboard. All of it is
/// played in the order of the calls, once the caller has returned.
class MacroPlayer {
 public:
  virtual void RunMacro(std::string_view name) = 0;
  virtual void RunMacroCommand(int command) = 0;
  virtual void TypeKeys(std::string_view keys) = 0;
  /// Takes a key that the user has pressed elsewhere than in a window.
  virtual void PressKey(const PlayedKey& /*key*/) {}
  /// Plays the macro, if there is one of this name, and then the keys. They are for other programs
  /// only, and lost while this one has the keyboard.
  virtual void PlayElsewhere(std::string_view macro, std::string_view keys) = 0;

 protected:
  ~MacroPlayer() = default;
};

}  // namespace quorvex
