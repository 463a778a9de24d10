#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace quorvex {

/// A message between two stations. On the wire: the length of all that follows (16 bits, low byte
/// first), the command, the payload, and the sum of command and payload.
struct Packet {
  static constexpr std::size_t kMostPayload = 0xFFFF - 2;

  int command = 0;
  std::string payload;
};

/// The payload must not be longer than `Packet::kMostPayload`.
std::string EncodePacket(int command, std::string_view payload);

/// Finds the packets in what a connection brings.
class PacketParser {
 public:
  enum class Found {
    kPacket,
    kNothing,  ///< more bytes are needed
    kDamaged,  ///< the sum is wrong or the length impossible: the borders can't be trusted any more
  };

  void Add(std::string_view bytes) { buffer_ += bytes; }
  Found Next(Packet& packet);
  std::size_t waiting() const { return buffer_.size() - taken_; }
  void Clear();

 private:
  std::string buffer_;
  std::size_t taken_ = 0;
};

}  // namespace quorvex
