#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "session/net/requests.h"

namespace quorvex {

// The paragraph list of a long trial, or a long paragraph, doesn't fit into a frame. It travels as
// messages of the type "part", which hold its JSON in pieces and count down to 0.

/// The requests that carry a message: one, if it fits.
std::vector<std::string> BuildSessionCommands(const std::u16string& session,
                                              std::u16string_view command,
                                              const SessionMessage& message);

class LongMessages {
 public:
  static bool IsPart(const SessionMessage& message);
  /// The whole message with its last part, unless one is missing.
  std::optional<SessionMessage> Add(const SessionMessage& part);

 private:
  std::map<std::u16string, std::u16string> begun_;  ///< by sender
};

}  // namespace quorvex
