#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <utility>  // Asio needs it and forgets to include it

#include "session/peer/session_hub.h"

namespace quorvex {

/// Makes NAME.pem, a certificate for `host` that vouches for itself, and its key NAME.key.
std::filesystem::path MakeCertificate(const std::filesystem::path& name, const std::string& host);
/// As a server on the local network does, but to this computer alone.
void AnnounceServer(const std::string& address, int discovery_port);

/// A SessionHub behind TLS on this computer's own address, with a thread of its own.
class HubServer {
 public:
  /// Port 0 is any free one.
  explicit HubServer(const std::filesystem::path& certificate, int port = 0);
  ~HubServer();

  int port() const;
  /// Runs it on the server's thread, and waits for it.
  void WithHub(const std::function<void(SessionHub&)>& action);
  /// Every connection breaks.
  void Cut();
  /// Replies leave so much later from now on.
  void Delay(std::chrono::milliseconds time);
  /// Nothing is read meanwhile.
  void Stall(bool stalls);

 private:
  struct Core;
  struct Client;

  std::unique_ptr<Core> core_;
};

}  // namespace quorvex
