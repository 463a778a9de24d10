#include "core/steno/stroke_typing.h"

#include <algorithm>

#include "core/language/language_rules.h"
#include "core/language/phonetics.h"
#include "core/steno/steno_codec.h"
#include "core/text/chars.h"

namespace quorvex {
namespace {

/// The place behind the last key that is down.
int PlaceBehindKeys(const StenoKeys& keys) {
  for (int bit = StenoKeys::kBits - 1; bit >= StenoKeys::kFirstKey; --bit) {
    if (keys.Test(bit)) return bit - StenoKeys::kFirstKey + 1;
  }
  return 0;
}

/// Presses a key for each character of the text, each looked for from `place` on.
void PressKeys(StenoKeys& keys, std::string_view text, const StenoLayout& layout, int place) {
  const std::string_view letters = layout.letters;
  const std::string_view numbers = layout.numbers;
  const bool digits_take_bar =
      layout.id == kExtendedLayout && GetLanguageRules().extended_number_bar;
  for (const char c : text) {
    const char name = ToUpperChar(c);
    if (name == ' ') continue;
    const auto letter = letters.find(name, place);
    const auto number = numbers.find(name, place);
    const auto key = letter != std::string_view::npos ? letter : number;
    if (key == std::string_view::npos) continue;
    keys.Set(static_cast<int>(key) + StenoKeys::kFirstKey);
    if (letter == std::string_view::npos || (digits_take_bar && IsDigitChar(name))) {
      keys.Set(StenoKeys::kNumberBar);
    }
  }
}

/// Whether the layout has keys for all letters of the text, in their order, from `place` on.
bool Fits(std::string_view text, const StenoLayout& layout, int place) {
  auto next = static_cast<std::size_t>(place);
  for (const char c : text) {
    if (c == '-') continue;
    const std::size_t key = layout.letters.find(ToUpperChar(c), next);
    if (key == std::string_view::npos) return false;
    next = key + 1;
  }
  return true;
}

/// The keys that a typed letter stands for: those that sound like it, such as TK for "d". If these
/// can't follow the place but the key of the letter itself can, as behind the vowels, it is that
/// one.
std::string KeysOfTyped(char typed, const StenoLayout& layout, int place) {
  const std::string own(1, typed);
  // The table of sounds is written for the user's own keyboard.
  if (&FindKeyedLayout(GetLanguageRules().writer_layout).layout() != &layout) return own;
  const std::string sound = StenoOfTypedLetter(typed);
  if (sound.empty() || (!Fits(sound, layout, place) && Fits(own, layout, place))) return own;
  return sound;
}

}  // namespace

bool TypeIntoStroke(StenoKeys& keys, char typed, LayoutId layout_id, int first_key) {
  const StenoLayout& layout = FindKeyedLayout(layout_id).layout();
  const int place = std::max(PlaceBehindKeys(keys), first_key);
  const std::string text = KeysOfTyped(typed, layout, place);
  const StenoKeys before = keys;
  PressKeys(keys, text, layout, place);
  if (keys == before) PressKeys(keys, text, layout, 0);
  return keys != before;
}

StenoKeys DigitsToNumberStroke(std::string_view text, LayoutId layout) {
  if (layout == kTextLayout) return KeysAt(EncodeStenoText(layout, text), 0);
  StenoKeys keys;
  for (const char c : text) TypeIntoStroke(keys, c, layout);
  return keys;
}

}  // namespace quorvex
