#include <string_view>

#include "core/steno/steno_codec.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"

// The text layout, in which dictated words travel as strokes. A stroke holds eight characters of
// five bits each, from bit 2 on: bits 0 and 1 are the command flag and the number bar, which other
// code sets as marks. A longer word goes on in the next stroke.

namespace quorvex::text_layout {
namespace {

constexpr int kCharacters = 8;
constexpr KeyBits kFigures = BitOf(42);  ///< the characters are those of the second page
constexpr KeyBits kGoesOn = BitOf(46);

/// The characters that five bits can mean, in two pages. Character n of a page has the value n + 1;
/// 0 ends a word.
constexpr std::string_view kPages[] = {"ABCDEFGHIJKLMNOPQRSTUVWXYZ'-.*^", "0123456789.-:$%"};

constexpr int Shift(int index) { return StenoKeys::kBits - 1 - (2 + 5 * index + 4); }

/// The base letter of one with an accent; any other character as it is.
char WithoutAccent(char c) {
  // The base letters of U+00C0 to U+00FF, with a blank for characters that have no single one.
  static constexpr std::string_view kBase =
      "AAAAAA CEEEEIIII NOOOOO OUUUUY  AAAAAA CEEEEIIII NOOOOO OUUUUY Y";
  const char16_t wide = ByteToWide(static_cast<unsigned char>(c));
  switch (wide) {
    case 0x0160:
    case 0x0161:
      return 'S';
    case 0x017D:
    case 0x017E:
      return 'Z';
    case 0x0178:
      return 'Y';
    case 0x2019:
      return '\'';
    default:
      break;
  }
  if (wide < 0xC0 || wide > 0xFF) return c;
  const char base = kBase[wide - 0xC0];
  return base == ' ' ? c : base;
}

/// The word without the characters that strokes can't hold, in capitals and without accents.
std::string Packable(std::string_view word) {
  std::string text;
  for (const char c : word) {
    const char letter = WithoutAccent(ToUpperChar(c));
    if (kPages[0].find(letter) != std::string_view::npos ||
        kPages[1].find(letter) != std::string_view::npos) {
      text += letter;
    }
  }
  return text;
}

/// Packs characters into a stroke and removes them from the front of the text.
KeyBits TakeStroke(std::string_view& text) {
  const bool figures = kPages[0].find(text.front()) == std::string_view::npos;
  KeyBits keys = figures ? kFigures : 0;
  for (int i = 0; i < kCharacters && !text.empty(); ++i) {
    const auto value = kPages[figures].find(text.front());
    if (value == std::string_view::npos) break;
    keys |= KeyBits{value + 1} << Shift(i);
    text.remove_prefix(1);
  }
  return keys;
}

/// The characters that a stroke holds; empty for keys that don't come from a word.
std::string StrokeCharacters(KeyBits keys) {
  const std::string_view page = kPages[(keys & kFigures) != 0];
  std::string text;
  for (int i = 0; i < kCharacters; ++i) {
    const auto value = static_cast<std::size_t>(keys >> Shift(i) & 31);
    if (value == 0) break;
    if (value > page.size()) return {};
    text += page[value - 1];
  }
  if (text.empty()) return text;
  std::string_view rest = text;
  return TakeStroke(rest) == (keys & ~kGoesOn) ? text : std::string();
}

/// Whether a word that consists of these two parts would be packed into strokes with the same cut.
/// Only then are two strokes one word.
bool IsCutAfter(std::string_view part, std::string_view next) {
  const std::string word = std::string(part) + next.front();
  std::string_view rest = word;
  TakeStroke(rest);
  return rest.size() == 1;
}

}  // namespace

void Encode(std::string_view word, std::string& run) {
  KeyBits keys = 0;
  if (word.size() == 13 && word[0] == '#' && ReadHex(word.substr(1), keys)) {
    AppendKeys(run, FromBits(keys));
    return;
  }
  const bool goes_on = word.ends_with('+');
  const std::string text = Packable(word);
  for (std::string_view rest = text; !rest.empty();) {
    keys = TakeStroke(rest);
    if (!rest.empty() || goes_on) keys |= kGoesOn;
    AppendKeys(run, FromBits(keys));
  }
}

std::string Decode(std::string_view run, char separator) {
  std::string text;
  std::string open_part;  ///< characters of the stroke before, if it says that its word goes on
  for (std::size_t i = 0; i < StrokeCount(run); ++i) {
    const KeyBits keys = ToBits(KeysAt(run, i));
    const std::string part = StrokeCharacters(keys);
    if (!open_part.empty() && !part.empty() && IsCutAfter(open_part, part)) {
      text.pop_back();
    } else if (i > 0) {
      text += separator;
    }
    text += part.empty() ? "#" + HexText(keys, 12) : part;
    open_part.clear();
    if (!part.empty() && (keys & kGoesOn) != 0) {
      text += '+';
      open_part = part;
    }
  }
  return text;
}

}  // namespace quorvex::text_layout
