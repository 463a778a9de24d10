#pragma once

#include <cstddef>
#include <string>

namespace quorvex {

/// How an output is doing, for those who have to know which receiver is in trouble.
struct OutputStatus {
  enum class State {
    kClosed,
    kConnecting,  ///< the receiver can't be reached; it is tried again by itself
    kConnected,
  };

  std::string name;      ///< of its type
  std::string receiver;  ///< port, file or address
  State state = State::kClosed;
  /// What is wrong, for the user; empty when all is well. The text reaches the receiver as soon as
  /// the trouble is over.
  std::string trouble;
  std::size_t waiting = 0;  ///< bytes on their way
  int interruptions = 0;    ///< connections lost since it was opened
};

}  // namespace quorvex
