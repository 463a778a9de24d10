#pragma once

#include <functional>
#include <string>

namespace quorvex {

/// A connection to another copy of the program, over TCP or a networked session. All calls are made
/// on the engine's thread.
class HostLink {
 public:
  /// A message of the peer. What it may do here is decided by `HandleHostPacket`.
  using Handler = std::function<void(int command, const std::string& payload)>;

  virtual ~HostLink() = default;
  /// Messages that came before there was a handler wait for it.
  virtual void SetHandler(Handler handler) = 0;
  virtual bool IsConnected() const = 0;
  /// Sends a message. False when it was not taken; it has to be given again later then.
  virtual bool SendCommand(int command, std::string payload) = 0;
};

}  // namespace quorvex
