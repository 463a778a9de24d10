#include "core/steno/stroke_typing.h"

#include <algorithm>

#include "core/language/language_rules.h"
#include "core/language/phonetics.h"
#include "core/steno/steno_codec.h"
#include "core/text/chars.h"

namespace quorvex {
namespace {

constexpr int kNumberBar = 1;
constexpr int kFirstKey = 2;

/// The place behind the last key that is down.
int PlaceBehindKeys(const StenoKeys& keys) {
  for (int bit = StenoKeys::kBits - 1; bit >= kFirstKey; --bit) {
    if (keys.Test(bit)) return bit - kFirstKey + 1;
  }
  return 0;
}

/// All characters of the text look for their key from the same place on.
void PressKeys(StenoKeys& keys, std::string_view text, const StenoLayout& layout, int place) {
  const std::string_view letters = layout.letters.substr(0, layout.columns);
  const std::string_view numbers = layout.numbers.substr(0, layout.columns);
  const bool digits_take_bar =
      layout.id == kExtendedLayout && GetLanguageRules().extended_number_bar;
  for (const char c : text) {
    const char name = ToUpperChar(c);
    if (name == ' ') continue;
    const auto letter = letters.find(name, place);
    const auto number = numbers.find(name, place);
    const auto key = letter != std::string_view::npos ? letter : number;
    if (key == std::string_view::npos) continue;
    keys.Set(static_cast<int>(key) + kFirstKey);
    if (letter == std::string_view::npos || (digits_take_bar && IsDigitChar(name))) {
      keys.Set(kNumberBar);
    }
  }
}

}  // namespace

bool TypeIntoStroke(StenoKeys& keys, char typed, LayoutId layout_id, int first_key) {
  const StenoLayout& layout = FindKeyedLayout(layout_id).layout();
  std::string text = StenoOfTypedLetter(typed);
  if (text.empty()) text = typed;
  const StenoKeys before = keys;
  PressKeys(keys, text, layout, std::max(PlaceBehindKeys(keys), first_key));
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
