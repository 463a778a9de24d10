#include "layout/exports/markup_text.h"

#include "core/text/surrogates.h"

namespace quorvex {

std::string EscapeMarkup(std::u16string_view text) {
  constexpr char32_t kLastAscii = 0x7E;
  constexpr char32_t kReplacement = 0xFFFD;
  std::string escaped;
  for (std::size_t i = 0; i < text.size(); ++i) {
    char32_t c = text[i];
    if (IsSecondHalf(text, i + 1)) {
      c = 0x10000 + ((c & 0x3FF) << 10) + (text[++i] & 0x3FF);
    } else if (IsHighSurrogate(text[i]) || IsLowSurrogate(text[i]) || c > kReplacement) {
      c = kReplacement;
    }
    if (c == '&') {
      escaped += "&amp;";
    } else if (c == '<') {
      escaped += "&lt;";
    } else if (c == '>') {
      escaped += "&gt;";
    } else if (c > kLastAscii) {
      escaped += "&#" + std::to_string(static_cast<unsigned>(c)) + ";";
    } else if (c >= ' ' || c == '\t') {
      escaped += static_cast<char>(c);
    }
  }
  return escaped;
}

}  // namespace quorvex
