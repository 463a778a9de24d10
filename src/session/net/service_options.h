#pragma once

#include <chrono>
#include <filesystem>
#include <string>

namespace quorvex {

/// Which server the program keeps its connection to, and how patiently.
struct ServiceOptions {
  using Duration = std::chrono::milliseconds;

  std::string server;                 ///< "host:port", or "LAN" for a server that announces itself
  std::filesystem::path certificate;  ///< the authority that vouches for that server
  std::filesystem::path lan_certificate;  ///< the same for an announced server
  std::u16string user_id;                 ///< goes along when the program announces that it lags

  int discovery_port = 4520;
  Duration retry{2000};
  Duration handshake{10'000};
  Duration keep_alive{10'000};
  /// After so long a backlog, the program announces that it lags. One that is gone sooner was only
  /// a burst, such as that of a global.
  Duration lag{500};
};

}  // namespace quorvex
