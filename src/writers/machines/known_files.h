#pragma once

#include <chrono>
#include <cstdint>
#include <ctime>
#include <functional>
#include <optional>
#include <vector>

#include "core/steno/steno.h"
#include "writers/writer_exchange.h"

namespace quorvex {

/// Reads strokes that a machine has kept; fewer than `count` when it has no more, and nothing when
/// it doesn't answer well.
using KeptStrokes =
    std::function<std::optional<std::vector<StenoKeys>>(std::int64_t first, int count)>;

/// Tells by the last strokes which file of strokes a driver reads. Numbers don't: all machines of a
/// kind count alike, the cable may go to a spare one and back, and one that was switched off begins
/// anew.
class KnownFiles {
 public:
  /// These strokes have been read.
  void Add(const std::vector<StenoKeys>& strokes);
  void ForgetLast() { last_strokes_.clear(); }
  /// Reading begins at number `next`. The strokes before it tell which file that is.
  void LookBack(std::int64_t next, const KeptStrokes& read);
  const std::vector<StenoKeys>& last_strokes() const { return last_strokes_; }

  /// Whether the machine still has the last strokes before number `next`. Nothing when it falls
  /// silent.
  std::optional<bool> IsSame(std::int64_t next, const KeptStrokes& read) const;
  /// Where reading ended in the file that the machine has now, if it was left before, and stroke 0
  /// if it's new. Nothing when the machine falls silent.
  std::optional<WriterPlace> FindLeft(const KeptStrokes& read) const;
  /// Remembers where reading another file has ended.
  void Remember(WriterPlace left);
  const std::vector<WriterPlace>& left_files() const { return left_files_; }
  /// Leaves a file for another one, as `FindLeft` has found it.
  void Change(WriterPlace from, WriterPlace to);

  /// The machine is on the cable now.
  void MarkHeard();
  /// Whether another machine may have got the cable since, as in the computer's sleep.
  bool IsOutOfTouch() const { return GetUnheardTime() > std::chrono::seconds(5); }
  /// How long ago that was, a day at most.
  std::chrono::steady_clock::duration GetUnheardTime() const;

 private:
  std::chrono::steady_clock::time_point heard_;
  std::time_t heard_at_ = 0;  ///< goes on while the computer sleeps
  std::vector<StenoKeys> last_strokes_;
  std::vector<WriterPlace> left_files_;  ///< where reading them ended, the latest last
};

}  // namespace quorvex
