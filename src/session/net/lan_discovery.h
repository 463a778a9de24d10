#pragma once

#include <array>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/udp.hpp>
#include <memory>
#include <string>

namespace quorvex {

/// Hears session servers that announce themselves on the local network. It lives on the network
/// thread and sends nothing.
class UdpDiscoveryListener : public std::enable_shared_from_this<UdpDiscoveryListener> {
 public:
  explicit UdpDiscoveryListener(boost::asio::io_context& context) : socket_(context) {}

  /// Begins to listen. When that fails, the log says why and nothing is ever heard.
  void Listen(int port);
  void Close();
  /// The address that was announced last. Anybody can announce one: only a certificate proves a
  /// server.
  const std::string& address() const { return address_; }

 private:
  void StartReceive();

  boost::asio::ip::udp::socket socket_;
  std::array<char, 256> buffer_{};
  std::string address_;
};

}  // namespace quorvex
