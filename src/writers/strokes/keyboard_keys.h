#pragma once

#include <string>

#include "core/steno/steno.h"

namespace quorvex {

struct TranslationSettings;

// What the buttons of an on-screen keyboard stand for. Key numbers as in keyboard_pictures.h.

/// The letter of each key, at the index of its key number.
struct KeyNames {
  std::string normal;
  std::string numbers;  ///< while the number bar is down
};
KeyNames NamesOfKeys(LayoutId layout);

/// The key that the user's machine delivers for one of its keys, by the user's key map.
int DeliveredKey(int key, const TranslationSettings& settings);

enum class KeyState {
  kUp,
  kMissed,  ///< expected, but not pressed
  kDown,
  kWrong,  ///< pressed, but not expected
};
KeyState CompareKey(int key, const StenoKeys& pressed, const StenoKeys& expected);

}  // namespace quorvex
