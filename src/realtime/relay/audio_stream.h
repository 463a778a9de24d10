#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <utility>

namespace quorvex {

class CEdSocket;

/// Sends a recording to the other station while it grows: once a second what is new, and now and
/// then its head again, which tells its length.
class AudioStream {
 public:
  using Time = std::chrono::steady_clock::time_point;

  /// Makes silence of what the other station isn't to hear. `sound` stands at `begin` in the file.
  using Hide = std::function<void(const std::filesystem::path& recording, std::uint64_t begin,
                                  std::span<char> sound)>;

  AudioStream(CEdSocket& socket, Hide hide) : socket_(socket), hide_(std::move(hide)) {}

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
  const Hide hide_;
  std::filesystem::path file_;
  std::optional<Time> ended_;
  bool is_complete_ = true;
  std::uintmax_t sent_ = 0;
  std::uintmax_t size_ = 0;
  Time next_look_{};
  Time next_head_{};
};

}  // namespace quorvex
