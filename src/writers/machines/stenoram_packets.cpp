#include "writers/machines/stenoram_packets.h"

#include "writers/machines/wire_values.h"

namespace quorvex {
namespace stenoram {
namespace {

using namespace std::string_literals;
using namespace wire;

constexpr char kStart = 0x16;
constexpr std::size_t kTypeAt = 4;
constexpr std::size_t kLengthAt = 8;
constexpr std::size_t kDataCheckAt = 10;
constexpr std::size_t kHeaderCheckAt = 14;
constexpr std::size_t kHeaderSize = 18;
constexpr std::size_t kCheckSize = 4;

std::string Check(std::string_view bytes) {
  const auto add_around = [](unsigned a, unsigned b) { return (a + b + ((a + b) >> 8)) & 0xFF; };
  unsigned x = 0, s = 0, t = 0, u = 0;
  for (const char byte : bytes) {
    x ^= static_cast<std::uint8_t>(byte);
    s = add_around(s, x);
    t = add_around(t, s);
    u = (u + t) & 0xFF;
    x ^= u ^ t ^ s;
  }
  return NumberBytes(x | s << 8 | t << 16 | u << 24, kCheckSize);
}

std::string Request(std::string data) {
  data += "\x00\x02\x01\x03"s;
  const std::string header =
      "\x16\x03\x00\x00\x01\x00\x00\xFF"s + NumberBytes(data.size(), 2) + Check(data);
  return header + Check(header) + data + '\0';
}

bool IsHeader(std::string_view bytes) {
  return bytes.front() == kStart &&
         bytes.substr(kHeaderCheckAt, kCheckSize) == Check(bytes.substr(0, kHeaderCheckAt));
}

}  // namespace

std::string CountRequest() { return Request("\x04\x00\x00\xFF\x00"s); }

std::string StrokesRequest(int first, int count) {
  return Request('\x01' + NumberBytes(first, 3) + NumberBytes(count, 1));
}

std::optional<Reply> TakeReply(std::string& bytes) {
  std::string_view rest = bytes;
  while (rest.size() >= kHeaderSize && !IsHeader(rest)) rest.remove_prefix(1);
  bytes.erase(0, bytes.size() - rest.size());
  const std::size_t length = NumberAt(bytes, kLengthAt, 2);
  if (bytes.size() < kHeaderSize + length) return std::nullopt;
  std::string data = bytes.substr(kHeaderSize, length);
  const bool is_intact = bytes.substr(kDataCheckAt, kCheckSize) == Check(data);
  const auto type = static_cast<ReplyType>(bytes[kTypeAt]);
  bytes.erase(0, kHeaderSize + length);
  return Reply{type, is_intact, std::move(data)};
}

}  // namespace stenoram

}  // namespace quorvex
