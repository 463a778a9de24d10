#include "writers/links/tcp_listener.h"

#include <atomic>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <chrono>
#include <stdexcept>

#include <sys/socket.h>

#include "core/log.h"
#include "core/net/network_thread.h"
#include "core/post.h"
#include "writers/links/tcp_connection.h"

namespace quorvex {
namespace {

namespace asio = boost::asio;
using asio::ip::tcp;

constexpr int kBacklog = 5;

}  // namespace

/// The listening socket, which lives on the network thread once it is open.
struct TcpListener::Door : std::enable_shared_from_this<Door> {
  tcp::acceptor acceptor{NetworkThread::Get().context()};
  OnCaller on_caller;  ///< on the engine's thread; empty once closed
  std::atomic<bool> closed = false;

  void Accept() {
    acceptor.async_accept(
        [self = shared_from_this()](boost::system::error_code error, tcp::socket socket) {
          if (self->closed) return;
          if (error) {
            // Out of descriptors, for example: without a rest this would go round and round.
            WriteLog("Accepting a connection failed: " + error.message());
            return PostAfter(std::chrono::seconds(1), [self] { self->Start(); });
          }
          auto connection = std::make_shared<TcpConnection>(std::move(socket));
          Post::Get().Send([self, connection] {
            if (self->on_caller) self->on_caller(connection);
          });
          self->Accept();
        });
  }

  void Start() {
    asio::post(NetworkThread::Get().context(), [self = shared_from_this()] {
      if (!self->closed) self->Accept();
    });
  }

  void Close() {
    on_caller = nullptr;
    closed = true;
    // The port is free at once, for whoever opens it next; the rest is tidied up over there.
    shutdown(acceptor.native_handle(), SHUT_RDWR);
    asio::post(NetworkThread::Get().context(), [self = shared_from_this()] {
      boost::system::error_code ignored;
      self->acceptor.close(ignored);
    });
  }
};

Result TcpListener::Listen(const std::string& address, int port, OnCaller on_caller) {
  Close();
  try {
    if (port < 0 || port > 65535) throw std::out_of_range("there is no port with this number");
    const tcp::endpoint end(asio::ip::make_address(address.empty() ? "127.0.0.1" : address),
                            static_cast<unsigned short>(port));
    auto door = std::make_shared<Door>();
    door->acceptor.open(end.protocol());
    door->acceptor.set_option(tcp::acceptor::reuse_address(true));
    door->acceptor.bind(end);
    door->acceptor.listen(kBacklog);
    port_ = door->acceptor.local_endpoint().port();
    door->on_caller = std::move(on_caller);
    door->Start();
    door_ = std::move(door);
    return Result::Ok();
  } catch (const std::exception& e) {
    return Result::Failure("Port " + std::to_string(port) + " can't be opened: " + e.what());
  }
}

void TcpListener::Close() {
  if (door_) door_->Close();
  door_ = nullptr;
  port_ = 0;
}

}  // namespace quorvex
