#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

// A new driver may take the place of another one of the same machine: in the midst of a session,
// when the user exchanges it, or after a crash of the program. It goes on where that one ended.

struct WriterPlace {
  std::int64_t next_stroke = 0;              ///< the first that hasn't come
  std::vector<StenoKeys> last_strokes = {};  ///< before it, as they are in the notes
  /// What was written behind it belongs to the job that goes on now. Otherwise another job has
  /// ended there.
  bool is_of_job = true;
};

inline constexpr int kStrokesRemembered = 16;

/// The machine's strokes that tell whether it still has the place, and where.
struct KeptRange {
  std::int64_t first = 0;
  int count = 0;
};
KeptRange FindRangeAround(const WriterPlace& place);
/// Gives the number of the next stroke. `strokes` are what the machine has of the range from
/// `first` on. Nothing when these are others: it has begun a new file. Strokes that a slop rule has
/// changed and a number that is a little off, as after a power failure, are allowed for.
std::optional<std::int64_t> FindPlace(const WriterPlace& place, std::int64_t first,
                                      std::span<const StenoKeys> strokes);

/// Where a session begins in a machine that holds `end` strokes. It answers later than the user has
/// chosen Realtime and knows no times: what follows `from` is new if a hand can have written it
/// since then. A few strokes too many can be deleted; one that is missing is gone.
std::int64_t FindFirstNew(std::int64_t from, std::int64_t end,
                          std::chrono::steady_clock::duration since_command);

void BeginExchange(const std::string& writer);
void EndExchange();
/// For the next writer of that name, whatever the one before it leaves.
void GivePlace(const std::string& writer, WriterPlace place);
/// Does nothing unless that writer is being exchanged.
void LeavePlace(const std::string& writer, WriterPlace place);
/// For the writer that has the link now.
std::optional<WriterPlace> TakePlace(const std::string& writer);

}  // namespace quorvex
