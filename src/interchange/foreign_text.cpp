#include "interchange/foreign_text.h"

#include <algorithm>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/dos_text.h"
#include "core/text/nearest_letters.h"
#include "string_ids/interchange.h"

namespace quorvex {

std::optional<std::string> ReadImportedFile(const std::filesystem::path& file) {
  std::string content;
  const Result read = ReadWholeFile(file, content);
  ShowExceptionMessage({}, read);
  if (!read) return std::nullopt;
  return content;
}

std::optional<std::string> ReadImportedText(const std::filesystem::path& file) {
  constexpr std::string_view kUtf16Mark = "\xFF\xFE";
  std::optional<std::string> content = ReadImportedFile(file);
  if (!content || !content->starts_with(kUtf16Mark)) return content;
  std::u16string text;
  for (std::size_t i = kUtf16Mark.size(); i + 1 < content->size(); i += 2) {
    const auto low = static_cast<unsigned char>((*content)[i]);
    const auto high = static_cast<unsigned char>((*content)[i + 1]);
    text += static_cast<char16_t>(high << 8 | low);
  }
  return WideToUtf8(text);
}

std::vector<std::string_view> SplitLines(std::string_view text) {
  std::vector<std::string_view> lines;
  std::size_t begin = 0;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '\r' && text[i] != '\n') continue;
    lines.push_back(text.substr(begin, i - begin));
    if (text.substr(i).starts_with("\r\n")) ++i;
    begin = i + 1;
  }
  if (begin < text.size()) lines.push_back(text.substr(begin));
  return lines;
}

bool HasHighBytes(std::string_view text) {
  return std::any_of(text.begin(), text.end(), [](unsigned char c) { return c >= 0x80; });
}

std::optional<std::u16string> ReadAsUtf8(std::string_view bytes) {
  if (!HasHighBytes(bytes)) return std::nullopt;
  std::u16string text = Utf8ToWide(bytes);
  if (WideToUtf8(text) != bytes) return std::nullopt;
  if (text.starts_with(u'\uFEFF')) text.erase(0, 1);
  return text;
}

std::optional<std::string> ToOwnLetters(std::u16string_view text) {
  constexpr std::u16string_view kWithoutWidth = u"\u200B\u200C\u200D\uFEFF";
  std::string own;
  own.reserve(text.size());
  for (const char16_t& c : text) {
    const unsigned char byte = WideToByte(c, 0);
    if (byte != 0) {
      own += static_cast<char>(byte);
    } else if (kWithoutWidth.find(c) == kWithoutWidth.npos) {
      const std::string nearest = ToNearestLetters({&c, 1});
      if (IsLetter(c) || nearest == "?") return std::nullopt;
      own += nearest;
    }
  }
  return own;
}

std::string DosToAnsi(std::string_view text) {
  std::string ansi(text);
  for (char& byte : ansi) {
    if (byte != '\xFF') byte = static_cast<char>(WideToByte(DosToWide({&byte, 1})[0]));
  }
  return ansi;
}

bool AskIfDosText() {
  constexpr int kDos = 1;
  return ShowAlert(str::kWindowsOrDos, Buttons::kOwnLabels) == kDos;
}

}  // namespace quorvex
