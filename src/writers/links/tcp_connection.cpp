#include "writers/links/tcp_connection.h"

#include <algorithm>
#include <boost/asio/connect.hpp>
#include <boost/asio/post.hpp>
#include <chrono>

#include <linux/sockios.h>
#include <sys/ioctl.h>

#include "core/net/network_thread.h"
#include "core/post.h"

namespace quorvex {
namespace {

namespace asio = boost::asio;

constexpr std::chrono::seconds kConnectLimit{10};
constexpr std::chrono::seconds kLastWordsLimit{2};
constexpr std::chrono::seconds kSilenceLimit{10};

TcpFailure Describe(const boost::system::error_code& error, const std::string& what) {
  if (!error || error == asio::error::eof || error == asio::error::operation_aborted) {
    return {.text = "The other side has hung up"};
  }
  return {error.value(), error.message(),
          what + std::to_string(error.value()) + " (" + error.message() + ")"};
}

}  // namespace

template <class Event>
void TcpConnection::Tell(Event event) {
  Post::Get().Send([self = shared_from_this(), event = std::move(event)] {
    static const Events nobody;
    const auto events = self->events_;  // an event may close the connection
    event(events ? *events : nobody);
  });
}

TcpConnection::TcpConnection(asio::ip::tcp::socket socket)
    : socket_(std::move(socket)),
      resolver_(NetworkThread::Get().context()),
      limit_(NetworkThread::Get().context()),
      next_look_(NetworkThread::Get().context()) {
  Code error;
  const auto end = socket_.remote_endpoint(error);
  if (!error) peer_ = end.address().to_string();
}

std::shared_ptr<TcpConnection> TcpConnection::Call(std::string host, int port, Events events) {
  auto connection =
      std::make_shared<TcpConnection>(asio::ip::tcp::socket(NetworkThread::Get().context()));
  connection->events_ = std::make_shared<Events>(std::move(events));
  asio::post(NetworkThread::Get().context(),
             [connection, host = std::move(host), port = std::to_string(port)] {
               connection->Resolve(host, port);
             });
  return connection;
}

void TcpConnection::Begin(Events events) {
  events_ = std::make_shared<Events>(std::move(events));
  asio::post(NetworkThread::Get().context(), [self = shared_from_this()] { self->Established(); });
}

void TcpConnection::Resolve(const std::string& host, const std::string& port) {
  if (closing_) return;
  limit_.expires_after(kConnectLimit);
  limit_.async_wait([self = shared_from_this()](Code error) {
    if (!error) self->Fail(asio::error::timed_out);
  });
  resolver_.async_resolve(host, port, [self = shared_from_this()](Code error, auto addresses) {
    if (error || self->closing_ || self->ended_) return self->Fail(error);
    asio::async_connect(self->socket_, addresses, [self](Code error, const auto&) {
      if (error) return self->Fail(error);
      self->limit_.cancel();
      self->Established();
    });
  });
}

void TcpConnection::Established() {
  if (closing_ || ended_) return CloseSocket();
  established_ = true;
  WatchOverConnection(socket_.native_handle(), kSilenceLimit);
  Tell([](const Events& events) {
    if (events.connected) events.connected();
  });
  Read();
  WatchForAnswers();
}

void TcpConnection::WatchForAnswers() {
  next_look_.expires_after(TcpWatch::kInterval);
  next_look_.async_wait([self = shared_from_this()](Code error) {
    if (error || self->ended_) return;
    self->mute_ = self->watch_.IsMute(self->socket_.native_handle());
    self->WatchForAnswers();
  });
}

void TcpConnection::Read() {
  socket_.async_read_some(
      asio::buffer(buffer_), [self = shared_from_this()](Code error, std::size_t size) {
        if (error) return self->Fail(error, "Socket receive error: ");
        self->Tell([self, bytes = std::string(self->buffer_.data(), size)](const Events& events) {
          if (events.received) events.received(bytes);
          asio::post(NetworkThread::Get().context(), [self] {
            if (!self->ended_) self->Read();
          });
        });
      });
}

void TcpConnection::Send(std::string bytes) {
  asio::post(NetworkThread::Get().context(),
             [self = shared_from_this(), bytes = std::move(bytes)]() mutable {
               if (self->ended_) return;
               self->unsent_.push_back(std::move(bytes));
               if (self->unsent_.size() == 1) self->WriteNext();
             });
}

void TcpConnection::WriteNext() {
  const auto rest = asio::buffer(unsent_.front()) + begun_;
  socket_.async_write_some(rest, [self = shared_from_this()](Code error, std::size_t size) {
    if (error) return self->Fail(error, "Socket sendcmd error: ");
    self->written_ += size;
    self->begun_ += size;
    if (self->begun_ == self->unsent_.front().size()) {
      self->Tell([size = self->begun_](const Events& events) {
        if (events.sent) events.sent(size);
      });
      self->unsent_.pop_front();
      self->begun_ = 0;
    }
    if (self->ended_) return;
    if (!self->unsent_.empty()) return self->WriteNext();
    if (self->closing_) self->SayGoodbye();
  });
}

void TcpConnection::Close() {
  events_ = nullptr;
  asio::post(NetworkThread::Get().context(), [self = shared_from_this()] {
    self->closing_ = true;
    if (self->unsent_.empty()) return self->SayGoodbye();
    self->CloseSocketSoon();
  });
}

/// The peer hangs up when it has read everything, and until then is listened to: a socket that is
/// closed with bytes unread takes back what is still on its way to the peer.
void TcpConnection::SayGoodbye() {
  if (ended_ || !established_) return CloseSocket();
  Code ignored;
  socket_.shutdown(asio::socket_base::shutdown_send, ignored);
  CloseSocketSoon();
}

void TcpConnection::CloseSocketSoon() {
  limit_.expires_after(kLastWordsLimit);
  limit_.async_wait([self = shared_from_this()](Code error) {
    if (!error) self->CloseSocket();
  });
}

void TcpConnection::CloseSocket() {
  ended_ = true;
  Code ignored;
  resolver_.cancel();
  limit_.cancel();
  next_look_.cancel();
  socket_.shutdown(asio::socket_base::shutdown_both, ignored);
  const std::lock_guard lock(counting_);
  socket_.close(ignored);
}

void TcpConnection::Fail(const Code& error, const std::string& what) {
  if (ended_) return;
  ended_ = true;
  // What the network has just taken may still wait to be counted.
  asio::post(NetworkThread::Get().context(),
             [self = shared_from_this(), failure = Describe(error, what)] {
               const std::size_t confirmed = self->CountConfirmed();
               self->CloseSocket();
               self->Tell([confirmed, failure](const Events& events) {
                 if (events.ended) events.ended(confirmed, failure);
               });
             });
}

std::size_t TcpConnection::CountConfirmed() {
  const std::lock_guard lock(counting_);
  const std::size_t written = written_;
  int on_the_way = 0;
  if (ioctl(socket_.native_handle(), SIOCOUTQ, &on_the_way) == 0) {
    confirmed_ = written - std::min<std::size_t>(on_the_way, written);
  }
  return confirmed_;
}

}  // namespace quorvex
