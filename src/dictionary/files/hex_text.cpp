#include "dictionary/files/hex_text.h"

#include "core/text/strings.h"

namespace quorvex {

std::string BytesToHex(std::string_view bytes) {
  std::string text;
  text.reserve(2 * bytes.size());
  for (const char byte : bytes) text += ByteToHex(static_cast<std::uint8_t>(byte));
  return text;
}

std::string HexToBytes(std::string_view text) {
  std::string bytes;
  bytes.reserve(text.size() / 2);
  for (std::size_t i = 0; i + 1 < text.size(); i += 2) {
    bytes += static_cast<char>(HexPairToByte(text.substr(i, 2)));
  }
  return bytes;
}

}  // namespace quorvex
