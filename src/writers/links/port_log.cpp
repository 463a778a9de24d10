#include "writers/links/port_log.h"

#include <atomic>

#include "core/text/strings.h"

namespace quorvex {
namespace {

std::atomic<bool> port_log = false;

}  // namespace

void SetPortLog(bool on) { port_log = on; }
bool IsPortLogOn() { return port_log; }

std::string HexBytes(std::string_view bytes, std::string_view separator) {
  std::string text;
  text.reserve(bytes.size() * (2 + separator.size()));
  for (const char byte : bytes) {
    text += ByteToHex(static_cast<std::uint8_t>(byte));
    text += separator;
  }
  return text;
}

std::string EscapedBytes(std::string_view bytes) {
  std::string text;
  for (const char byte : bytes) {
    const bool readable = byte >= 0x20;  // those from 0x80 on are negative
    text += readable ? std::string(1, byte) : "\\x" + ByteToHex(static_cast<std::uint8_t>(byte));
  }
  return text;
}

}  // namespace quorvex
