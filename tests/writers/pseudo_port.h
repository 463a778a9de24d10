#pragma once

#include <string>
#include <string_view>

#include "support/pseudo_terminal.h"

namespace quorvex {

/// The far end of a serial port that exists only for a test. While it lives, the port name stands
/// for it.
class PseudoPort {
 public:
  explicit PseudoPort(std::string port = "COM7");
  ~PseudoPort();
  PseudoPort(const PseudoPort&) = delete;
  PseudoPort& operator=(const PseudoPort&) = delete;

  void Write(std::string_view bytes);
  /// What has arrived within a moment, until `enough` bytes are there.
  std::string Read(std::size_t enough);
  void Unplug();
  void PlugIn();

 private:
  std::string port_;
  PseudoTerminal line_;
};

}  // namespace quorvex
