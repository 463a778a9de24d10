#include "realtime/receivers_letters.h"

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/nearest_letters.h"
#include "core/text/surrogates.h"

namespace quorvex {

std::u16string ToReceiversLetters(std::u16string_view text, ShownLetters letters,
                                  std::u16string* lost) {
  if (letters == ShownLetters::kAll) return std::u16string(text);
  std::u16string shown = StdStringToWString(ToNearestLetters(text, lost));
  // The second half of a character stays. Nothing is sent for it.
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (IsSecondHalf(text, i)) shown.insert(i, 1, text[i]);
  }
  return shown;
}

char16_t ToCapital(char16_t letter) {
  const char16_t capital = ToUpperChar(letter);
  const bool leaves_page = WideToByte(letter, 0) != 0 && WideToByte(capital, 0) == 0;
  return leaves_page ? letter : capital;
}

}  // namespace quorvex
