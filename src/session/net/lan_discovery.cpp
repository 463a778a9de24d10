#include "session/net/lan_discovery.h"

#include <boost/asio/ip/multicast.hpp>

#include "core/log.h"

namespace quorvex {

namespace ip = boost::asio::ip;

namespace {
constexpr const char* kGroup = "239.255.0.1";
}

void UdpDiscoveryListener::Listen(int port) {
  WriteLog("Opening UDP connection");
  try {
    socket_.open(ip::udp::v4());
    socket_.set_option(ip::udp::socket::reuse_address(true));
    socket_.bind({ip::address_v4::any(), static_cast<unsigned short>(port)});
  } catch (const std::exception& failure) {
    WriteLog(failure.what());
    return Close();
  }
  // This fails on a computer without a network, which can still hear a server of its own.
  boost::system::error_code error;
  socket_.set_option(ip::multicast::join_group(ip::make_address(kGroup)), error);
  if (error) WriteLog("Joining UDP multicast group: " + error.message());
  StartReceive();
  WriteLog("UDP connection opened");
}

void UdpDiscoveryListener::Close() {
  boost::system::error_code ignored;
  socket_.close(ignored);
}

void UdpDiscoveryListener::StartReceive() {
  socket_.async_receive(boost::asio::buffer(buffer_),
                        [self = shared_from_this()](auto error, std::size_t size) {
                          if (error) return;
                          const std::string_view text(self->buffer_.data(), size);
                          self->address_ = text.substr(0, text.find('\0'));
                          self->StartReceive();
                        });
}

}  // namespace quorvex
