#include "writers/strokes/keyboard_keys.h"

#include "settings/user_settings.h"
#include "writers/strokes/keyboard_pictures.h"

namespace quorvex {
namespace {

std::string NamesOf(LayoutId layout, bool number_bar) {
  StenoStroke all;
  all.layout = layout == kTextLayout ? kStandardLayout : layout;
  for (int key = number_bar ? kNumberBarKey : kNumberBarKey + 1; key <= StenoKeys::kBits; ++key) {
    all.keys.Set(key - 1);
  }
  // The two extra keys of some machines have no column on the tape.
  std::string names = " !#" + StrokeToStenoText(all, StenoForm::kTape) + "^+";
  names.resize(StenoKeys::kBits + 1, ' ');
  return names;
}

}  // namespace

KeyNames NamesOfKeys(LayoutId layout) { return {NamesOf(layout, false), NamesOf(layout, true)}; }

int DeliveredKey(int key, const TranslationSettings& settings) {
  if (key < kCommandKey || key > StenoKeys::kBits) {
    return settings.extended_number_bar ? kNumberBarKey : kCommandKey;
  }
  const int bit = settings.steno_bit[static_cast<std::size_t>(key - 1)];
  return bit >= 0 && bit < StenoKeys::kBits ? bit + 1 : kNoKey;
}

KeyState CompareKey(int key, const StenoKeys& pressed, const StenoKeys& expected) {
  if (pressed.Test(key - 1)) return expected.Test(key - 1) ? KeyState::kDown : KeyState::kWrong;
  return expected.Test(key - 1) ? KeyState::kMissed : KeyState::kUp;
}

}  // namespace quorvex
