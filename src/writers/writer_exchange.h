#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace quorvex {

// In the midst of a session its writer may be exchanged for a new driver of the same machine. That
// one gets the link when the old one has taken its leave, and goes on where it ended.

struct WriterPlace {
  std::int64_t next_stroke = 0;   ///< the first that hasn't come
  std::string last_strokes = {};  ///< those before it, as they came
};

void BeginExchange(const std::string& writer);
void EndExchange();
/// Does nothing unless that writer is being exchanged.
void LeavePlace(const std::string& writer, WriterPlace place);
/// For a writer that resumes a session and has the link now.
std::optional<WriterPlace> TakePlace(const std::string& writer);

}  // namespace quorvex
