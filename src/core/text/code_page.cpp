#include "core/text/code_page.h"

#include <array>
#include <atomic>
#include <unordered_map>

#include <utf8.h>

#include "core/text/surrogates.h"

namespace quorvex {
namespace {

using PageTable = std::array<char16_t, 128>;  // characters of the bytes 0x80 to 0xFF

// Bytes that a page leaves undefined stand for the control character of the same number.
constexpr PageTable MakeWindows1252() {
  PageTable table{};
  for (int i = 0; i < 128; ++i) table[i] = static_cast<char16_t>(0x80 + i);
  constexpr char16_t kUpperControls[32] = {
      0x20AC, 0x81,   0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
      0x2039, 0x0152, 0x8D,   0x017D, 0x8F,   0x90,   0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
      0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x9D,   0x017E, 0x0178};
  for (int i = 0; i < 32; ++i) table[i] = kUpperControls[i];
  return table;
}

constexpr PageTable MakeWindows1251() {
  PageTable table{0x0402, 0x0403, 0x201A, 0x0453, 0x201E, 0x2026, 0x2020, 0x2021, 0x20AC, 0x2030,
                  0x0409, 0x2039, 0x040A, 0x040C, 0x040B, 0x040F, 0x0452, 0x2018, 0x2019, 0x201C,
                  0x201D, 0x2022, 0x2013, 0x2014, 0x98,   0x2122, 0x0459, 0x203A, 0x045A, 0x045C,
                  0x045B, 0x045F, 0xA0,   0x040E, 0x045E, 0x0408, 0xA4,   0x0490, 0xA6,   0xA7,
                  0x0401, 0xA9,   0x0404, 0xAB,   0xAC,   0xAD,   0xAE,   0x0407, 0xB0,   0xB1,
                  0x0406, 0x0456, 0x0491, 0xB5,   0xB6,   0xB7,   0x0451, 0x2116, 0x0454, 0xBB,
                  0x0458, 0x0405, 0x0455, 0x0457};
  for (int i = 64; i < 128; ++i) table[i] = static_cast<char16_t>(0x0410 + i - 64);
  return table;
}

struct Page {
  PageTable wide;
  std::unordered_map<char16_t, unsigned char> narrow;

  explicit Page(const PageTable& table) : wide(table) {
    for (int i = 0; i < 128; ++i) narrow[table[i]] = static_cast<unsigned char>(0x80 + i);
  }
};

const Page& PageOf(CodePage page) {
  // The tables are never destroyed, since other threads may read them until the program has ended.
  static const Page& windows1252 = *new Page(MakeWindows1252());
  static const Page& windows1251 = *new Page(MakeWindows1251());
  return page == CodePage::kWindows1251 ? windows1251 : windows1252;
}

std::atomic<CodePage> current_page = CodePage::kWindows1252;

unsigned char NarrowIn(const Page& page, char16_t character, unsigned char missing) {
  if (character < 0x80) return static_cast<unsigned char>(character);
  const auto found = page.narrow.find(character);
  return found != page.narrow.end() ? found->second : missing;
}

}  // namespace

void SetCodePage(CodePage page) { current_page = page; }
CodePage GetCodePage() { return current_page; }

char16_t ByteToWide(unsigned char byte) {
  return byte < 0x80 ? byte : PageOf(current_page).wide[byte - 0x80];
}

unsigned char WideToByte(char16_t character, unsigned char missing) {
  return NarrowIn(PageOf(current_page), character, missing);
}

std::u16string StdStringToWString(std::string_view text) {
  const Page& page = PageOf(current_page);
  std::u16string wide(text.size(), u'\0');
  for (std::size_t i = 0; i < text.size(); ++i) {
    const auto byte = static_cast<unsigned char>(text[i]);
    wide[i] = byte < 0x80 ? byte : page.wide[byte - 0x80];
  }
  return wide;
}

std::string WStringToStdString(std::u16string_view text) {
  const Page& page = PageOf(current_page);
  std::string narrow;
  narrow.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    narrow += static_cast<char>(NarrowIn(page, text[i], '?'));
    if (IsHighSurrogate(text[i]) && i + 1 < text.size() && IsLowSurrogate(text[i + 1])) ++i;
  }
  return narrow;
}

std::u16string Utf8ToWide(std::string_view utf8) {
  std::u16string wide;
  wide.reserve(utf8.size());
  if (utf8::is_valid(utf8.begin(), utf8.end())) {
    utf8::unchecked::utf8to16(utf8.begin(), utf8.end(), std::back_inserter(wide));
    return wide;
  }
  std::string valid;
  utf8::replace_invalid(utf8.begin(), utf8.end(), std::back_inserter(valid), 0xFFFD);
  utf8::unchecked::utf8to16(valid.begin(), valid.end(), std::back_inserter(wide));
  return wide;
}

std::string WideToUtf8(std::u16string_view text) {
  std::string utf8;
  utf8.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    char32_t character = text[i];
    if (IsHighSurrogate(text[i]) && i + 1 < text.size() && IsLowSurrogate(text[i + 1])) {
      character = 0x10000 + ((character - 0xD800) << 10) + (text[++i] - 0xDC00);
    } else if (character >= 0xD800 && character <= 0xDFFF) {
      character = 0xFFFD;
    }
    utf8::unchecked::append(character, std::back_inserter(utf8));
  }
  return utf8;
}

}  // namespace quorvex
