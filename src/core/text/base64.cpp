#include "core/text/base64.h"

#include <algorithm>

#include <openssl/evp.h>

namespace quorvex {
namespace {

const unsigned char* Bytes(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

}  // namespace

std::string EncodeBase64(std::string_view bytes) {
  constexpr std::size_t kBytesInLine = 57;  // they give 76 characters
  std::string text;
  while (!bytes.empty()) {
    unsigned char line[80];
    const std::string_view piece = bytes.substr(0, kBytesInLine);
    const int length = EVP_EncodeBlock(line, Bytes(piece), static_cast<int>(piece.size()));
    if (!text.empty()) text += "\r\n";
    text.append(line, line + length);
    bytes.remove_prefix(piece.size());
  }
  return text;
}

std::string DecodeBase64(std::string_view text) {
  std::string letters(text);
  std::erase_if(letters, [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; });
  while (letters.ends_with('=')) letters.pop_back();
  const std::size_t missing = (4 - letters.size() % 4) % 4;
  if (missing == 3 || letters.find('=') != letters.npos) return {};
  letters.append(missing, '=');

  std::string bytes(letters.size() / 4 * 3, '\0');
  const int length = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()), Bytes(letters),
                                     static_cast<int>(letters.size()));
  if (length < 0) return {};
  bytes.resize(length - missing);
  return bytes;
}

}  // namespace quorvex
