#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// Converts between text in the user's code page (dictionaries, settings, steno text) and 16-bit
/// units (transcripts, messages to peers). No other code does this.
enum class CodePage { kWindows1252, kWindows1251 };

void SetCodePage(CodePage page);
CodePage GetCodePage();

/// The character of a byte. Each byte has its own, even those that the code page leaves undefined,
/// so bytes survive the way to wide text and back.
char16_t ByteToWide(unsigned char byte);
/// The byte of a character in the code page; `missing` if it has none.
unsigned char WideToByte(char16_t character, unsigned char missing = '?');

std::u16string StdStringToWString(std::string_view text);
/// Converts to the code page. A character that it lacks becomes "?", also one that is a surrogate
/// pair.
std::string WStringToStdString(std::u16string_view text);

/// The text without the byte order mark that some programs put in front of UTF-8.
constexpr std::string_view WithoutUtf8Mark(std::string_view text) {
  constexpr std::string_view kMark = "\xEF\xBB\xBF";
  return text.substr(0, kMark.size()) == kMark ? text.substr(kMark.size()) : text;
}
/// Convert UTF-8, which JSON, resources, file names and the network use. Broken sequences become
/// U+FFFD.
std::u16string Utf8ToWide(std::string_view utf8);
std::string WideToUtf8(std::u16string_view text);
inline std::string NarrowToUtf8(std::string_view text) {
  return WideToUtf8(StdStringToWString(text));
}
inline std::string Utf8ToNarrow(std::string_view utf8) {
  return WStringToStdString(Utf8ToWide(utf8));
}

}  // namespace quorvex
