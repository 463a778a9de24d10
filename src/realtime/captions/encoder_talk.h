#pragma once

#include <functional>
#include <memory>
#include <string>

#include "realtime/links/send_queue.h"

namespace quorvex {

/// After a change of mode an encoder needs this long before it takes text.
inline constexpr std::chrono::milliseconds kModeChangeTime{500};

// Ways to give a caption encoder a command over a serial line and to make sure that it arrived:
// encoders answer with "*". `on_end` says whether this one did.

/// Sends the command up to twelve times, until the answer comes.
std::unique_ptr<Exchange> RepeatedCommand(std::string command, std::function<void(bool)> on_end);

/// For inserters of teletext, which answer with any byte. Sends the command up to eleven times.
std::unique_ptr<Exchange> AcknowledgedCommand(std::string command,
                                              std::function<void(bool)> on_end);

/// For encoders that return the first character before they take the rest.
std::unique_ptr<Exchange> EchoedCommand(std::string command, std::function<void(bool)> on_end);

}  // namespace quorvex
