#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// Dictionaries, settings and steno text are bytes in the user's code page; transcripts and
/// messages to peers are 16-bit units. This is the only place where one becomes the other.
enum class CodePage { kWindows1252, kWindows1251 };

void SetCodePage(CodePage page);
CodePage GetCodePage();

/// Every byte has its own character, undefined ones too, so bytes -> text -> bytes loses nothing.
char16_t ByteToWide(unsigned char byte);
/// The byte of a character, or `missing` when the code page lacks it.
unsigned char WideToByte(char16_t character, unsigned char missing = '?');

std::u16string StdStringToWString(std::string_view text);
/// Characters outside the code page become "?", a surrogate pair one "?".
std::string WStringToStdString(std::u16string_view text);

/// Without the mark that some programs put in front of UTF-8.
constexpr std::string_view WithoutUtf8Mark(std::string_view text) {
  constexpr std::string_view kMark = "\xEF\xBB\xBF";
  return text.substr(0, kMark.size()) == kMark ? text.substr(kMark.size()) : text;
}
/// UTF-8 is for JSON, resources, file names and the network. Broken sequences become U+FFFD.
std::u16string Utf8ToWide(std::string_view utf8);
std::string WideToUtf8(std::u16string_view text);
inline std::string NarrowToUtf8(std::string_view text) {
  return WideToUtf8(StdStringToWString(text));
}
inline std::string Utf8ToNarrow(std::string_view utf8) {
  return WStringToStdString(Utf8ToWide(utf8));
}

}  // namespace quorvex
