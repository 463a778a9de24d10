#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <string>

#include "writers/links/tcp_failure.h"

namespace quorvex {

class TcpConnection;

enum class LinkState {
  kClosed,
  kListening,
  kConnecting,  ///< also while it waits to try again
  kConnected,
};

/// A TCP link that carries bytes. All calls and events belong to the engine's thread; none waits
/// for the network.
class TcpLink {
 public:
  struct Events {
    std::function<void()> connected;
    std::function<void(const std::string& bytes)> received;
    /// The connection has ended or could not be made.
    std::function<void()> disconnected;
    /// Everything given to `Send` has been handed to the network.
    std::function<void()> sent;
  };

  explicit TcpLink(Events events = {});
  ~TcpLink();
  TcpLink(const TcpLink&) = delete;
  TcpLink& operator=(const TcpLink&) = delete;

  /// Calls a peer and keeps the connection up until `Close`: after a failure it tries again, at
  /// first soon, later every second or two. `greeting` opens every connection.
  void Connect(std::string host, int port, std::string greeting = {});
  /// Goes on with a connection that a `TcpListener` has brought.
  void Take(std::shared_ptr<TcpConnection> connection);
  void Close();
  /// Ends the present connection as if the network had.
  void Drop();

  LinkState state() const;
  /// Sends bytes. False when there is no connection; they are not kept then.
  bool Send(std::string bytes);
  /// Bytes given to `Send` but not yet handed to the network.
  std::size_t waiting() const;
  /// How many of the last bytes given to `Send` the peer's computer has not got yet. None without a
  /// connection. The greeting doesn't count.
  std::size_t unconfirmed() const;
  /// In `disconnected`: how many of them it will never get.
  std::size_t lost() const;
  /// Whether the peer is connected but takes nothing at present, or its computer doesn't answer.
  bool IsMute() const;
  /// Why there is no connection; empty before the first attempt has ended.
  const TcpFailure& failure() const;

 private:
  struct Core;

  std::shared_ptr<Core> core_;
};

}  // namespace quorvex
