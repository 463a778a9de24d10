#pragma once

#include <string>

namespace quorvex {

/// A serial line that exists only for a test: `far_end` plays the device, a program opens the port
/// by its name.
struct PseudoTerminal {
  int far_end = -1;  ///< doesn't wait
  int port = -1;     ///< held open so that a program closing the port doesn't end the line
  std::string name;

  void Close();
};

PseudoTerminal OpenPseudoTerminal();

}  // namespace quorvex
