#pragma once

#include <span>

#include "core/steno/steno.h"

namespace quorvex {

// The steno keyboards that are shown on the screen. A key number is the bit of the key in StenoKeys
// plus one: 1 marks a command stroke, 2 is the number bar, 0 stands for no key.

inline constexpr int kNoKey = 0;
inline constexpr int kCommandKey = 1;
inline constexpr int kNumberBarKey = 2;

/// The place of a button, in the grid of its picture.
struct KeyFace {
  int x;
  int y;
  int width;
  int height;
  int shade = 0;  ///< from 0, black, to 255, white
};

struct KeyboardPicture {
  int width;
  int height;
  std::span<const KeyFace> faces;
};

inline constexpr int kKeyboardPictures = 7;
/// `number` from 0 to 6.
const KeyboardPicture& GetKeyboardPicture(int number);

struct KeyboardChoice {
  int picture;
  std::span<const int> keys;  ///< the key number of each of its buttons
};
/// The keyboard that looks most like the user's machine. `writer_type` as in "CurrentWriter".
KeyboardChoice ChooseKeyboard(LayoutId layout, int writer_type);

}  // namespace quorvex
