#pragma once

#include <functional>
#include <memory>
#include <string>

#include "realtime/links/send_queue.h"

namespace quorvex {

// How caption encoders are given a command over a serial line, and made sure to have got it: they
// answer with "*". `on_end` says whether they did.

/// Sent up to twelve times, until the answer comes.
std::unique_ptr<Exchange> RepeatedCommand(std::string command, std::function<void(bool)> on_end);

/// For encoders that want to return the first character before they take the rest.
std::unique_ptr<Exchange> EchoedCommand(std::string command, std::function<void(bool)> on_end);

}  // namespace quorvex
