#include "realtime/links/packed_text.h"

namespace quorvex {
namespace {

/// Makes a blank of 0x2020, and the other way round.
constexpr char16_t kExchanged = 0x2020 ^ u' ';

}  // namespace

std::string PackWide(std::u16string_view text) {
  std::string bytes;
  bytes.reserve(2 * text.size());
  for (const char16_t unit : text) {
    const int packed = unit ^ kExchanged;
    bytes += static_cast<char>(packed >> 8);
    bytes += static_cast<char>(packed & 0xFF);
  }
  return bytes;
}

std::u16string UnpackWide(std::string_view bytes) {
  std::u16string text;
  text.reserve(bytes.size() / 2);
  for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
    const int packed =
        static_cast<unsigned char>(bytes[i]) << 8 | static_cast<unsigned char>(bytes[i + 1]);
    text += static_cast<char16_t>(packed ^ kExchanged);
  }
  return text;
}

}  // namespace quorvex
