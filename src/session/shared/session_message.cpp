#include "session/shared/session_message.h"

#include <algorithm>
#include <random>

#include "core/text/base64.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {

const std::u16string& TextIn(const SessionMessage& message, std::u16string_view key) {
  static const std::u16string kNone;
  const auto found = message.find(key);
  return found == message.end() ? kNone : found->second;
}

int NumberIn(const SessionMessage& message, std::u16string_view key, int absent) {
  return message.contains(key) ? WStringToInt(TextIn(message, key)) : absent;
}

std::string BytesIn(const SessionMessage& message, std::u16string_view key) {
  return DecodeBase64(WStringToStdString(TextIn(message, key)));
}

std::uint32_t HashIn(const SessionMessage& message) {
  const bool has_one = message.contains(session_word::kHash);
  return static_cast<std::uint32_t>(has_one ? WideTextToInt64(TextIn(message, session_word::kHash))
                                            : -1);
}

std::u16string BytesToText(std::string_view bytes) {
  return StdStringToWString(EncodeBase64(bytes));
}

std::u16string OnOneLine(std::u16string text) {
  constexpr std::u16string_view kLineEnds = u"\u0085\u2028\u2029";
  const auto ends_line = [&](char16_t c) {
    return c < u' ' || kLineEnds.find(c) != kLineEnds.npos;
  };
  std::ranges::replace_if(text, ends_line, u' ');
  return text;
}

std::u16string HashToText(std::uint32_t hash) {
  return IntToWideText(static_cast<std::int32_t>(hash));
}

std::u16string MakeRandomMark() { return IntToWideText(std::random_device()()); }

}  // namespace quorvex
