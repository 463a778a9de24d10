#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <utility>  // needed by Asio, which doesn't include it

#include "session/peer/session_hub.h"

namespace quorvex {

/// Makes NAME.pem, a self-signed certificate for `host`, and its key NAME.key.
std::filesystem::path MakeCertificate(const std::filesystem::path& name, const std::string& host);
/// Announces a server as one on the local network does, but only to this computer.
void AnnounceServer(const std::string& address, int discovery_port);

/// Runs a SessionHub behind TLS on this computer's own address, in its own thread.
class HubServer {
 public:
  /// Port 0 stands for any free port.
  explicit HubServer(const std::filesystem::path& certificate, int port = 0);
  ~HubServer();

  int port() const;
  /// Runs the action on the server's thread and waits until it's done.
  void WithHub(const std::function<void(SessionHub&)>& action);
  /// Breaks all connections.
  void Cut();
  /// Holds back all further replies for this long.
  void Delay(std::chrono::milliseconds time);
  /// While the server stalls, it reads nothing.
  void Stall(bool stalls);

 private:
  struct Core;
  struct Client;

  std::unique_ptr<Core> core_;
};

}  // namespace quorvex
