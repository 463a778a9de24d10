#pragma once

#include <array>
#include <atomic>
#include <string>
#include <utility>

namespace quorvex {

/// A queue of messages from one thread to one other, without a lock. One slot always stays free, by
/// which a full ring is told from an empty one.
class MessageRing {
 public:
  int size() const { return (write_ - read_ + kSlots) % kSlots; }
  bool IsFull() const { return size() == kSlots - 1; }
  bool HasBacklog() const { return size() > kBacklog; }
  bool IsNearlyEmpty() const { return size() <= kNearlyEmpty; }

  /// False when the ring is full; the message stays with the caller then.
  bool Push(std::string&& message) {
    if (IsFull()) return false;
    slots_[write_] = std::move(message);
    write_ = (write_ + 1) % kSlots;
    return true;
  }
  bool Pop(std::string& message) {
    if (size() == 0) return false;
    message = std::move(slots_[read_]);
    read_ = (read_ + 1) % kSlots;
    return true;
  }

 private:
  static constexpr int kSlots = 128;
  static constexpr int kBacklog = 32;
  static constexpr int kNearlyEmpty = 5;

  std::array<std::string, kSlots> slots_;
  std::atomic<int> write_ = 0;
  std::atomic<int> read_ = 0;
};

/// All that the engine's thread shares with the one that carries its requests to the server.
struct ServiceChannel {
  MessageRing requests;
  MessageRing replies;
  std::atomic<bool> connected = false;
  std::atomic<bool> is_mute = false;  ///< the server has stopped answering, perhaps for a moment
};

}  // namespace quorvex
