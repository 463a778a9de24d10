#pragma once

#include <filesystem>
#include <string>

#include "support/pseudo_terminal.h"

namespace quorvex {

// Receivers of live text that really exist. Each keeps the text that it has read so far.

/// Takes characters back at backspaces, as a terminal does.
std::string AsShown(const std::string& received);

/// Listens at a TCP port. It can be stopped and started again like a program.
class TcpReceiver {
 public:
  TcpReceiver();
  ~TcpReceiver() { Stop(); }
  TcpReceiver(const TcpReceiver&) = delete;
  TcpReceiver& operator=(const TcpReceiver&) = delete;

  void Start();
  void Stop();
  void Read();
  int port() const { return port_; }
  int callers() const { return callers_; }

  std::string text;

 private:
  int port_ = 0;
  int listener_ = -1;
  int connection_ = -1;
  int callers_ = 0;
};

/// Reads from a serial line, which goes by the name of a COM port.
class SerialReceiver {
 public:
  explicit SerialReceiver(int port);
  ~SerialReceiver();
  SerialReceiver(const SerialReceiver&) = delete;
  SerialReceiver& operator=(const SerialReceiver&) = delete;

  void Read();
  /// A receiver that is not ready holds up the line.
  void SetReady(bool ready);

  std::string text;

 private:
  std::string port_;
  PseudoTerminal line_;
};

}  // namespace quorvex
