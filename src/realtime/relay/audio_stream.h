#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <optional>

namespace quorvex {

class CEdSocket;

/// Sends a recording to the other station while it grows: once a second what is new, and now and
/// then its head again, which tells its length.
class AudioStream {
 public:
  using Time = std::chrono::steady_clock::time_point;

  explicit AudioStream(CEdSocket& socket) : socket_(socket) {}

  /// Names the file that is being recorded. When there is none any more, the last one is sent to
  /// its end.
  void Follow(const std::filesystem::path& recording, Time now);
  /// Sends the recording from its start again, for a peer that has none of it.
  void StartAgain();
  void StreamAudio(Time now);
  /// Bytes that the socket has yet to be given; never 0 before the recording is complete.
  std::uintmax_t CountRest() const;

 private:
  std::optional<std::size_t> SendBlock(std::uintmax_t offset, std::size_t most);

  CEdSocket& socket_;
  std::filesystem::path file_;
  std::optional<Time> ended_;
  bool is_complete_ = true;
  std::uintmax_t sent_ = 0;
  std::uintmax_t size_ = 0;
  Time next_look_{};
  Time next_head_{};
};

}  // namespace quorvex
