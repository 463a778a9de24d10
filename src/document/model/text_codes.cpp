#include "document/model/text_codes.h"

namespace quorvex {

namespace {
constexpr int kMaxDigits = 9;
}

TextCode ReadCode(std::u16string_view text, std::size_t index) {
  TextCode result;
  const char16_t code = text[index];
  std::size_t i = index + 1;
  for (int digit = 0; i < text.size() && IsCodeDigit(text[i]); ++i, ++digit) {
    if (digit < kMaxDigits) result.value |= (text[i] - 8) << (3 * digit);
  }
  result.length = static_cast<int>(i - index);
  if (code == 0) {
    result.value = kPlainText;
  } else {
    result.code = code;
  }
  return result;
}

std::u16string EncodeCode(char16_t code, int value) {
  std::u16string result(1, code);
  for (; value > 0; value >>= 3) result += static_cast<char16_t>(8 + (value & 7));
  return result;
}

}  // namespace quorvex
