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

/// Whoever says more fills the memory of those who hear it. A host has the list of a whole
/// transcript to say; what a guest says is read while the host's strokes wait.
inline constexpr std::size_t kMostFromHost = 4'000'000;
inline constexpr std::size_t kMostFromGuest = 1'000'000;

class LongMessages {
 public:
  static bool IsPart(const SessionMessage& message);
  /// The whole message with its last part, unless one is missing or it has more than `most`
  /// characters.
  std::optional<SessionMessage> Add(const SessionMessage& part, std::size_t most);

 private:
  std::map<std::u16string, std::u16string> begun_;  ///< by sender
};

}  // namespace quorvex
