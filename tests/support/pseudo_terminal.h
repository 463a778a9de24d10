#pragma once

#include <string>

namespace quorvex {

/// A serial line that exists only for a test: `far_end` plays the device, a program opens the port
/// by its name.
struct PseudoTerminal {
  int far_end = -1;  ///< non-blocking
  int port = -1;     ///< kept open so that the line survives when the program closes its port
  std::string name;

  void Close();
};

PseudoTerminal OpenPseudoTerminal();

}  // namespace quorvex
