#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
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
  /// Somebody has practised since, and nobody knows which strokes are whose.
  bool has_practice = false;
  /// The first stroke that was written since the command for a session that was called off, or
  /// killed before it had any. These are for the session that begins next, but some may be private.
  std::optional<std::int64_t> called_off = {};
  /// The notes hold strokes already. A star that only woke the machine would take back their text.
  bool goes_on = false;
  /// The notes end with strokes from elsewhere, behind which some may be missing.
  bool is_behind_gap = false;
  /// They or another job's hold the strokes before this place.
  bool is_noted = false;
  std::int64_t noted_from = 0;  ///< and these are the first that this computer has got
  /// The time of the last stroke before it, if the session was only interrupted there.
  std::optional<StrokeTime> interrupted_at = {};
  /// How long ago the session began, if the program was killed before the machine had answered.
  std::chrono::seconds waited{};
  /// The strokes before this number may be another job's: see `CWriter::IsNextOlder`.
  std::int64_t older_end = 0;
  /// Where reading has ended in the files of other machines of this kind, the latest last.
  std::vector<WriterPlace> others = {};
  /// The notes of an interrupted job that has not gone on yet: what was written behind this place,
  /// but before the job that begins now, is taken there.
  std::filesystem::path owner = {};
};

inline constexpr int kStrokesRemembered = 16;

/// The machine's strokes that tell whether it still has the place, and where.
struct KeptRange {
  std::int64_t first = 0;
  int count = 0;
};
KeptRange FindRangeAround(const WriterPlace& place);
/// Finds a place again in a machine, and returns the number of the next stroke. `strokes` are what
/// the machine has from number `first` on. When they aren't those of the place, it's another file.
/// Strokes that a slop rule has changed and a number that is a little off, as after a power
/// failure, are allowed for.
std::optional<std::int64_t> FindPlace(const WriterPlace& place, std::int64_t first,
                                      std::span<const StenoKeys> strokes);

/// How many strokes a hand can write in that time. What a machine holds beyond that is older.
std::int64_t CountWritable(std::chrono::steady_clock::duration time);

/// How many of a machine's strokes can be those of a job that begins instead of an interrupted one,
/// so long after the user has chosen that. However soon somebody writes then, the last words of the
/// interrupted job stay its own.
std::int64_t CountBehindInterrupted(std::chrono::steady_clock::duration time);

/// What a machine held when it answered first. By then some time has passed since the user chose
/// Realtime, and the machine can't say when its strokes were written.
struct FirstLook {
  std::int64_t end = 0;  ///< so many strokes it held
  std::chrono::steady_clock::duration since_command{};
  bool was_killed = false;  ///< in the session that began with the command
  /// What was written before the command is another job's, which was interrupted.
  bool is_of_interrupted = false;
  std::chrono::steady_clock::time_point at;
};
/// Whether the hand that gave the command can have written before the first look. A machine that is
/// awake answers before it comes from the computer's keys to its own: what it holds was written
/// between the jobs, unless somebody is writing who hasn't given the command, and who goes on.
bool CanHaveWritten(const FirstLook& look);
/// The longest time that somebody who has written since the command lets pass before going on. The
/// more strokes are at stake, the longer the pause for breath that is allowed for.
std::chrono::milliseconds LongestPause(std::optional<std::int64_t> known, const FirstLook& look);
/// Whether it is in doubt which of the first strokes are new. Only the strokes that follow, if any
/// do, can show it then.
bool IsStartDoubtful(std::optional<std::int64_t> known, const FirstLook& look);
/// The number of the stroke with which a session begins. The strokes before `known` are others',
/// and now the machine holds `end`. A few strokes too many can be deleted; one that is missing is
/// gone.
std::int64_t FindFirstNew(std::optional<std::int64_t> known, const FirstLook& look,
                          std::int64_t end);

void BeginExchange(const std::string& writer);
/// Whether the next writer of that name takes over from one that has just been let go.
bool IsExchanged(const std::string& writer);
void EndExchange();
/// Leaves the place for the next writer of that name, whatever the one before it leaves.
void GivePlace(const std::string& writer, WriterPlace place);
/// Leaves the place for the next writer. Does nothing unless that writer is being exchanged.
void LeavePlace(const std::string& writer, WriterPlace place);
/// The place for the writer that has the link now.
std::optional<WriterPlace> TakePlace(const std::string& writer);

}  // namespace quorvex
