#pragma once

#include <chrono>
#include <filesystem>
#include <string>

namespace quorvex {

/// Which server the program keeps its connection to, and how patiently.
struct ServiceOptions {
  using Duration = std::chrono::milliseconds;

  std::string server;                 ///< "host:port"; the host "LAN" is whoever announces itself
  std::filesystem::path certificate;  ///< the authority that vouches for that server
  std::filesystem::path lan_certificate;  ///< and for one that was announced
  std::u16string user_id;                 ///< for announcements of lag

  int discovery_port = 4520;
  Duration retry{2000};
  Duration handshake{10'000};
  Duration keep_alive{10'000};
  /// A backlog that is gone sooner was only a burst, such as that of a global.
  Duration lag{500};
};

}  // namespace quorvex
