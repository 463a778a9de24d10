#pragma once

#include <string>
#include <string_view>

#include "support/pseudo_terminal.h"

namespace quorvex {

/// The far end of a serial port that exists only for a test. While it lives, the program can open
/// the port by its name.
class PseudoPort {
 public:
  explicit PseudoPort(std::string port = "COM7");
  ~PseudoPort();
  PseudoPort(const PseudoPort&) = delete;
  PseudoPort& operator=(const PseudoPort&) = delete;

  void Write(std::string_view bytes);
  /// Waits a moment for `enough` bytes and returns what has arrived.
  std::string Read(std::size_t enough);
  void Unplug();
  void PlugIn();

 private:
  std::string port_;
  PseudoTerminal line_;
};

}  // namespace quorvex
