#pragma once

#include <array>
#include <atomic>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <cstddef>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>

#include "core/net/tcp_watch.h"
#include "writers/links/tcp_failure.h"

namespace quorvex {

/// One TCP connection from its beginning to its end. Public functions are for the engine's thread,
/// where the events arrive too; the socket itself lives on the network thread.
class TcpConnection : public std::enable_shared_from_this<TcpConnection> {
 public:
  struct Events {
    std::function<void()> connected;
    /// The next bytes are read when this returns, so a slow reader slows its peer down.
    std::function<void(const std::string& bytes)> received;
    std::function<void(std::size_t bytes)> sent;
    /// `confirmed` is how many of the bytes sent the peer's computer has got.
    std::function<void(std::size_t confirmed, const TcpFailure& failure)> ended;
  };

  static std::shared_ptr<TcpConnection> Call(std::string host, int port, Events events);
  /// For a socket that was accepted; nothing is read before `Begin`.
  explicit TcpConnection(boost::asio::ip::tcp::socket socket);
  void Begin(Events events);

  void Send(std::string bytes);
  /// No event comes after this. What was given to `Send` still goes out if the peer takes it soon.
  void Close();
  /// Numeric address of the peer of an accepted connection.
  const std::string& peer() const { return peer_; }
  /// How many of the bytes sent the peer's computer has got.
  std::size_t CountConfirmed();
  /// Whether the peer's computer had confirmed nothing, at the last look, of what it was sent or
  /// asked.
  bool is_mute() const { return mute_; }

 private:
  using Code = boost::system::error_code;

  // On the network thread:
  void Resolve(const std::string& host, const std::string& port);
  void Established();
  void Read();
  void WatchForAnswers();
  void WriteNext();
  void SayGoodbye();
  void CloseSocketSoon();
  void CloseSocket();
  void Fail(const Code& error, const std::string& what = "Socket connect error: ");

  /// Brings an event to the engine's thread unless the connection was closed there meanwhile.
  template <class Event>
  void Tell(Event event);

  boost::asio::ip::tcp::socket socket_;
  boost::asio::ip::tcp::resolver resolver_;
  boost::asio::steady_timer limit_;  ///< for connecting and for saying the last words
  boost::asio::steady_timer next_look_;
  TcpWatch watch_;
  std::atomic<bool> mute_ = false;
  std::string peer_;
  std::array<char, 32 * 1024> buffer_;
  std::deque<std::string> unsent_;
  std::size_t begun_ = 0;                 ///< bytes of the first one that the network has taken
  std::atomic<std::size_t> written_ = 0;  ///< bytes that it has taken in all
  std::mutex counting_;                   ///< the socket isn't closed meanwhile
  std::size_t confirmed_ = 0;             ///< at the last look
  bool established_ = false;
  bool closing_ = false;
  bool ended_ = false;

  std::shared_ptr<const Events> events_;  ///< on the engine's thread; none before and after
};

}  // namespace quorvex
