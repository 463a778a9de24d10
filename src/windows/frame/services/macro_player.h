#pragma once

#include <string_view>

#include "settings/keys/played_keys.h"
#include "windows/frame/services/services.h"

namespace quorvex {

/// Plays the user's macros, and types keys into the window that has the keyboard. Everything is
/// played in the order of the calls, but only after the caller has returned.
class MacroPlayer {
 public:
  virtual void RunMacro(std::string_view name) = 0;
  virtual void RunMacroCommand(int command) = 0;
  virtual void TypeKeys(std::string_view keys) = 0;
  /// Handles a key that was pressed on something other than the program's windows, such as an
  /// on-screen keyboard.
  virtual void PressKey(const PlayedKey& /*key*/) {}
  /// Plays the macro, if there is one of this name, and then the keys. The keys are meant for other
  /// programs: if this one has the keyboard, they are dropped.
  virtual void PlayElsewhere(std::string_view macro, std::u16string_view keys) = 0;
  /// Whether keys are being played, or wait for that.
  virtual bool IsPlaying() const { return false; }

 protected:
  ~MacroPlayer() = default;
};

}  // namespace quorvex
