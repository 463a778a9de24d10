#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "session/net/requests.h"

namespace quorvex {

// The paragraph list of a long trial, or a long paragraph, doesn't fit into a frame. It travels as
// messages of the type "part". Each holds a piece of its JSON and says how many are still to come.

/// The requests that carry a message: one, if it fits.
std::vector<std::string> BuildSessionCommands(const std::u16string& session,
                                              std::u16string_view command,
                                              const SessionMessage& message);

/// So many characters of a long message are put together at most, since it fills the memory of
/// those who get it. A host has to send the paragraph list of a whole transcript; a guest needs
/// less, and the host's strokes wait while its message is read.
inline constexpr std::size_t kMostFromHost = 4'000'000;
inline constexpr std::size_t kMostFromGuest = 1'000'000;

/// Puts messages that came in parts together again.
class LongMessages {
 public:
  static bool IsPart(const SessionMessage& message);
  /// Adds a part. Returns the whole message when this was the last one, unless a part is missing or
  /// the message has more than `most` characters.
  std::optional<SessionMessage> Add(const SessionMessage& part, std::size_t most);

 private:
  std::map<std::u16string, std::u16string> begun_;  ///< the text that has come so far, by sender
};

}  // namespace quorvex
