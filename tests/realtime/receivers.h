#pragma once

#include <filesystem>
#include <string>

#include "support/pseudo_terminal.h"

namespace quorvex {

// Receivers of live text on real connections. Each keeps the text that it has read so far.

/// The text as a terminal shows it, which deletes a character at each backspace.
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

/// Reads from a serial line that the program opens as a COM port.
class SerialReceiver {
 public:
  explicit SerialReceiver(int port);
  ~SerialReceiver();
  SerialReceiver(const SerialReceiver&) = delete;
  SerialReceiver& operator=(const SerialReceiver&) = delete;

  void Read();
  /// While the receiver isn't ready, the line is held up.
  void SetReady(bool ready);

  std::string text;

 private:
  std::string port_;
  PseudoTerminal line_;
};

}  // namespace quorvex
