#pragma once

#include <string>

namespace quorvex {

/// Why a connection has ended or could not be made.
struct TcpFailure {
  int number = 0;  ///< the system's; 0 when the peer has simply hung up
  std::string text;
  std::string log_line;  ///< empty when there is nothing to log
};

}  // namespace quorvex
