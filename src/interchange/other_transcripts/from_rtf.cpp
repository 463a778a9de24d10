#include "interchange/other_transcripts/from_rtf.h"

#include <unicode/normalizer2.h>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

constexpr char16_t kBeyondAscii = 0x80;

char NearestAscii(char16_t character) {
  constexpr std::u16string_view kMarks = u"‘’“”–—\u00A0";
  if (const std::size_t mark = kMarks.find(character); mark != std::u16string_view::npos) {
    return "''\"\"-- "[mark];
  }
  UErrorCode error = U_ZERO_ERROR;
  const icu::Normalizer2* normalizer = icu::Normalizer2::getNFDInstance(error);
  icu::UnicodeString parts;
  if (normalizer && normalizer->getDecomposition(character, parts)) character = parts[0];
  return character >= u' ' && character < kBeyondAscii ? static_cast<char>(character) : '?';
}

}  // namespace

PrintableRtf::PrintableRtf(std::string_view rtf) {
  for (const unsigned char c : rtf) {
    if (c >= ' ' && c < kBeyondAscii) printable_ += static_cast<char>(c);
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
  if (symbol == '\'') return NearestAscii(ByteToWide(HexPairToByte(ToUpperCase(in_.Take(2)))));
  if (symbol != '9') return symbol;
  // A code of the other system, by the second of two characters.
  const std::size_t code = std::string_view("123456789ABCDEF").find(ByteAt(in_.Take(2), 1));
  in_.TakeIf(' ');
  return static_cast<char>(code);
}

}  // namespace quorvex
