#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <string>

namespace quorvex {

/// Packets on their way to a peer that counts what it gets. Each stays here until the peer has
/// confirmed it, so that it can be sent again over the next connection.
class Outbox {
 public:
  /// Adds a packet. Strokes and entries are urgent: they overtake what is not.
  void Add(std::string packet, bool urgent);

  /// The next bytes to be sent: everything urgent, or else one other packet. Empty when all is
  /// sent.
  std::string Take();

  /// To be called when the peer has got `count` packets in all.
  void Confirm(std::uint32_t count);
  /// Sends again, over a new connection, what the peer lacks. One that counts from the beginning
  /// has got 0 packets.
  void SendAgain(std::uint32_t count);
  /// Drops what was taken, for a peer that confirms nothing.
  void ForgetSent() { Confirm(confirmed_ + static_cast<std::uint32_t>(sent_.size())); }
  /// Counts on for such a peer that does confirm after all; it had `count` packets before this
  /// connection.
  void GoOnCounting(std::uint32_t count) { confirmed_ += count; }

  /// Bytes of packets that are not urgent, sent or not.
  std::size_t bulk() const { return bulk_; }
  /// Bytes of the urgent ones.
  std::size_t CountUrgent() const;

 private:
  struct Item {
    std::string packet;
    bool urgent;
  };

  void MoveToSent(std::deque<Item>& lane, std::string& bytes);

  std::deque<Item> urgent_;
  std::deque<Item> others_;
  std::deque<Item> sent_;  ///< in the order in which the peer counts them
  std::uint32_t confirmed_ = 0;
  std::size_t bulk_ = 0;
};

}  // namespace quorvex
