#pragma once

#include <chrono>
#include <cstdint>

namespace quorvex {

/// Has the system ask the peer of a TCP connection every second, and end the connection when it
/// hears nothing for `limit`: a pulled cable says nothing. Small messages leave at once.
void WatchOverConnection(int socket, std::chrono::milliseconds limit);

/// Finds out whether the peer of a connection that is watched over has gone silent. A program that
/// hangs counts as silent once its computer, which still answers, has no room for more.
class TcpWatch {
 public:
  /// How long to wait from one look to the next.
  static constexpr std::chrono::milliseconds kInterval{400};

  /// Whether nothing has been confirmed, since the last look, of what was on its way then, or the
  /// peer's computer leaves a question unanswered and hasn't been heard for `patience`.
  bool IsMute(int socket, std::chrono::milliseconds patience = {});

 private:
  std::uint64_t confirmed_ = 0;
  int on_the_way_ = 0;
};

}  // namespace quorvex
