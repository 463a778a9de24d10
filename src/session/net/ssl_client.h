#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace quorvex {

/// One TLS connection to the session server, from the first attempt to its end. It lives on the
/// network thread.
class SSLclient {
 public:
  struct Target {
    std::string host;
    std::string port;
    std::filesystem::path certificate;  ///< the only authority that is trusted
    bool compares_name = true;
    std::chrono::milliseconds patience{};  ///< for connecting and the handshake together
  };
  /// None of these is called while a function of the client runs, or after the client has gone.
  struct Events {
    std::function<void()> ready;  ///< the server has proved itself: reading and writing may begin
    std::function<void(std::string_view bytes)> read;
    std::function<void()> written;
    std::function<void(const std::string& reason)> broken;
  };

  SSLclient(Target target, Events events);
  ~SSLclient();
  SSLclient(const SSLclient&) = delete;
  SSLclient& operator=(const SSLclient&) = delete;

  /// Whether the server has gone silent. To be asked at each `TcpWatch::kInterval`.
  bool IsMute();

  // One call of each may be under way at a time.
  void StartRead();
  void Write(std::string bytes);

 private:
  struct Stream;

  std::shared_ptr<Stream> stream_;
};

}  // namespace quorvex
