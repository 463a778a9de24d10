#pragma once

#include <functional>
#include <memory>

#include "session/net/message_ring.h"
#include "session/net/service_options.h"

namespace quorvex {

/// Keeps the connection to the session server on the network thread: connects, again after every
/// break, writes the channel's requests and fills its replies. Called on the engine's thread.
class SocketLoop {
 public:
  /// `reply_arrived` is called on the network thread.
  SocketLoop(std::shared_ptr<ServiceChannel> channel, ServiceOptions options,
             std::function<void()> reply_arrived);
  /// Waits a second at most for the last requests to leave.
  ~SocketLoop();
  SocketLoop(const SocketLoop&) = delete;
  SocketLoop& operator=(const SocketLoop&) = delete;

  /// To be called when there are new requests, or there is room for replies again.
  void Wake();

 private:
  class Core;

  std::shared_ptr<Core> core_;
};

}  // namespace quorvex
