#pragma once

#include <functional>
#include <memory>
#include <string>

#include "core/result.h"

namespace quorvex {

class TcpConnection;

/// Waits for TCP connections. Used on the engine's thread.
class TcpListener {
 public:
  /// Somebody has called. A connection that nobody takes is closed.
  using OnCaller = std::function<void(std::shared_ptr<TcpConnection>)>;

  TcpListener() = default;
  ~TcpListener() { Close(); }
  TcpListener(const TcpListener&) = delete;
  TcpListener& operator=(const TcpListener&) = delete;

  /// An empty address is this computer alone; port 0 takes any free one.
  Result Listen(const std::string& address, int port, OnCaller on_caller);
  void Close();
  int port() const { return port_; }

 private:
  struct Door;

  std::shared_ptr<Door> door_;
  int port_ = 0;
};

}  // namespace quorvex
