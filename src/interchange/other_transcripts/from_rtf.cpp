#include "interchange/other_transcripts/from_rtf.h"

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/nearest_letters.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

char16_t LetterOfHex(std::string_view digits) {
  return ByteToWide(HexPairToByte(ToUpperCase(digits)));
}

}  // namespace

void AddLostLetters(std::string_view rtf, std::u16string& lost) {
  for (ByteCursor in(rtf); !in.AtEnd();) {
    if (in.Take() != '\\' || in.TakeIf('\\')) continue;
    char16_t letter = u'?';
    if (in.TakeIf('\'')) {
      letter = LetterOfHex(in.Take(2));
    } else if (in.Peek() == 'u' && in.NextIsOneOf("-0123456789", 1)) {
      in.Take();
      letter = static_cast<char16_t>(StringToInt(in.TakeWhile("-0123456789")));
    }
    const bool is_lost = letter != u'?' && ToNearestAscii(letter) == '?';
    if (is_lost && lost.find(letter) == lost.npos) lost += letter;
  }
}

PrintableRtf::PrintableRtf(std::string_view rtf) {
  constexpr unsigned char kBeyondAscii = 0x80;
  for (ByteCursor in(rtf); !in.AtEnd();) {
    const auto c = static_cast<unsigned char>(in.Take());
    if (c == '\\' && in.Peek() == 'u' && in.NextIsOneOf("-0123456789", 1)) {
      in.Take();
      const auto letter = static_cast<char16_t>(StringToInt(in.TakeWhile("-0123456789")));
      // What stands in for the letter: a byte, or "?".
      if (in.Peek() == '\\' && in.NextIsOneOf("'", 1)) in.Take(4);
      in.TakeIf('?');
      const char near = ToNearestAscii(letter);
      if (near == '\\' || near == '{' || near == '}') printable_ += '\\';
      printable_ += near;
      continue;
    }
    if (c >= ' ' && c < kBeyondAscii) printable_ += static_cast<char>(c);
    // Of an escaped backslash, the second begins no word.
    if (c == '\\' && in.TakeIf('\\')) printable_ += '\\';
  }
  in_ = ByteCursor(printable_);
}

PrintableRtf::ControlWord PrintableRtf::TakeControlWord() {
  ControlWord word{in_.TakeWhile("abcdefghijklmnopqrstuvwxyz"), std::nullopt};
  if (const std::string_view digits = in_.TakeWhile("0123456789-"); !digits.empty()) {
    word.number = StringToInt(digits);
  }
  in_.TakeIf(' ');
  return word;
}

char PrintableRtf::TakeSymbol() {
  const char symbol = static_cast<char>(in_.Take());
  if (symbol == '\'') return ToNearestAscii(LetterOfHex(in_.Take(2)));
  if (symbol != '9') return symbol;
  // A code of the other system, by the second of two characters.
  const std::size_t code = std::string_view("123456789ABCDEF").find(ByteAt(in_.Take(2), 1));
  in_.TakeIf(' ');
  return static_cast<char>(code);
}

}  // namespace quorvex
