#include "core/files/path_text.h"

#include <charconv>

#include <utf8.h>

#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

// Bytes of a name that aren't UTF-8 become 0xDC80 to 0xDCFF. Valid text never has these units
// alone, so they can be turned back.
constexpr char16_t kRawByte = 0xDC00;

std::u16string WideFromName(std::string_view name) {
  std::u16string wide;
  while (!name.empty()) {
    const std::size_t valid = utf8::find_invalid(name.begin(), name.end()) - name.begin();
    wide += Utf8ToWide(name.substr(0, valid));
    name.remove_prefix(valid);
    if (name.empty()) break;
    wide += static_cast<char16_t>(kRawByte + static_cast<unsigned char>(name[0]));
    name.remove_prefix(1);
  }
  return wide;
}

std::string Escape(char16_t unit) { return "%u" + ByteToHex(unit >> 8) + ByteToHex(unit & 0xFF); }

/// The unit that an escape such as "%u20AC" at the start of the text stands for; 0 when there is
/// none.
char16_t ReadEscape(std::string_view text) {
  if (!text.starts_with("%u") || text.size() < 6) return 0;
  unsigned unit = 0;
  const auto [end, error] = std::from_chars(text.data() + 2, text.data() + 6, unit, 16);
  return error == std::errc() && end == text.data() + 6 ? static_cast<char16_t>(unit) : 0;
}

}  // namespace

std::string TextFromName(std::string_view file_name) {
  std::string text;
  const std::u16string wide = WideFromName(file_name);
  for (std::size_t i = 0; i < wide.size(); ++i) {
    const unsigned char byte = WideToByte(wide[i], 0);
    const bool looks_escaped = wide[i] == '%' && i + 1 < wide.size() && wide[i + 1] == 'u';
    if (byte == 0 || byte == '\\' || looks_escaped) {
      text += Escape(wide[i]);
    } else {
      text += static_cast<char>(byte);
    }
  }
  return text;
}

std::string EscapedText(std::u16string_view text) {
  std::string escaped = TextFromName(WideToUtf8(text));
  ReplaceAll(escaped, Escape('\\'), "\\");
  return escaped;
}

std::string NameFromText(std::string_view text) {
  std::string name;
  std::u16string wide;
  while (!text.empty()) {
    const char16_t escaped = ReadEscape(text);
    const bool after_high = !wide.empty() && wide.back() >= 0xD800 && wide.back() <= 0xDBFF;
    if (escaped >= kRawByte + 0x80 && escaped <= kRawByte + 0xFF && !after_high) {
      name += WideToUtf8(wide) + static_cast<char>(escaped - kRawByte);
      wide.clear();
    } else {
      wide += escaped != 0 ? escaped : ByteToWide(static_cast<unsigned char>(text[0]));
    }
    text.remove_prefix(escaped != 0 ? 6 : 1);
  }
  return name + WideToUtf8(wide);
}

}  // namespace quorvex
