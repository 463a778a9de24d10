#include "settings/user_settings.h"

namespace quorvex {

TranslationSettings::TranslationSettings() {
  for (int key = 0; key < StenoKeys::kBits; ++key) steno_bit[key] = key;
}

DisplaySettings::DisplaySettings()
    : user_color{
          Rgb(192, 0, 0),   Rgb(0, 0, 192),   Rgb(0, 112, 0),    Rgb(128, 0, 128), Rgb(160, 80, 0),
          Rgb(0, 112, 128), Rgb(96, 96, 0),   Rgb(192, 0, 96),   Rgb(64, 0, 192),  Rgb(0, 80, 160),
          Rgb(112, 48, 48), Rgb(48, 96, 48),  Rgb(80, 80, 160),  Rgb(144, 64, 96), Rgb(0, 96, 80),
          Rgb(128, 32, 0),  Rgb(32, 32, 96),  Rgb(96, 0, 64),    Rgb(64, 80, 0),   Rgb(0, 64, 96),
          Rgb(160, 0, 160), Rgb(96, 64, 0),   Rgb(0, 128, 64),   Rgb(64, 64, 64),  Rgb(160, 32, 48),
          Rgb(48, 64, 176), Rgb(80, 112, 32), Rgb(112, 32, 144),
      } {}

}  // namespace quorvex
