#include "writers/links/packet.h"

#include <cstdint>
#include <numeric>

#include "core/files/bytes.h"

namespace quorvex {
namespace {

std::uint8_t Checksum(std::string_view bytes) {
  return std::accumulate(bytes.begin(), bytes.end(), std::uint8_t{0},
                         [](std::uint8_t sum, char byte) -> std::uint8_t { return sum + byte; });
}

}  // namespace

std::string EncodePacket(int command, std::string_view payload) {
  const std::size_t length = payload.size() + 2;
  std::string packet;
  packet.reserve(length + 2);
  packet += NumberBytes(length, 2);
  packet += static_cast<char>(command);
  packet += payload;
  packet += static_cast<char>(Checksum(std::string_view(packet).substr(2)));
  return packet;
}

PacketParser::Found PacketParser::Next(Packet& packet) {
  const auto rest = std::string_view(buffer_).substr(taken_);
  if (rest.size() < 2) return Found::kNothing;
  const std::size_t length = static_cast<std::uint8_t>(rest[0]) | static_cast<std::uint8_t>(rest[1])
                                                                      << 8;
  if (rest.size() < length + 2) return Found::kNothing;

  const auto body = rest.substr(2, length);
  const bool intact =
      length >= 2 && Checksum(body.substr(0, length - 1)) == static_cast<std::uint8_t>(body.back());
  if (intact) {
    packet.command = static_cast<std::uint8_t>(body.front());
    packet.payload = body.substr(1, length - 2);
  }
  taken_ += length + 2;
  if (taken_ == buffer_.size() || taken_ > 64 * 1024) {
    buffer_.erase(0, taken_);
    taken_ = 0;
  }
  return intact ? Found::kPacket : Found::kDamaged;
}

void PacketParser::Clear() {
  buffer_.clear();
  taken_ = 0;
}

}  // namespace quorvex
