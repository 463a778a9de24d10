#include "writers/writer_exchange.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "core/time/clock.h"

namespace quorvex {
namespace {

std::mutex exchange_mutex;
std::optional<std::string> exchanged_writer;
std::optional<WriterPlace> left_place;
bool is_given = false;  ///< by GivePlace: a writer that still takes its leave doesn't change it

/// How far the number of a place may be off.
constexpr int kMostShift = 8;

constexpr double kFastHand = 10;  ///< strokes a second
/// More strokes than are written between two answers. When a machine holds so many more than it
/// said at first, its list of files was late.
constexpr int kMostAtOnce = 30;

/// In which a hand comes from the computer to the steno machine.
constexpr std::chrono::milliseconds kHandsOnKeys{700};
/// The same for a hand in haste.
constexpr std::chrono::milliseconds kSoonestOnKeys{500};

double Seconds(std::chrono::steady_clock::duration time) {
  return std::chrono::duration<double>(time).count();
}

std::int64_t CountByHurried(const FirstLook& look) {
  return CanHaveWritten(look) ? CountWritable(look.since_command - kHandsOnKeys) : 0;
}

}  // namespace

KeptRange FindRangeAround(const WriterPlace& place) {
  const std::int64_t remembered = std::ssize(place.last_strokes);
  const std::int64_t first = std::max<std::int64_t>(place.next_stroke - remembered - kMostShift, 0);
  return {first,
          static_cast<int>(std::max<std::int64_t>(place.next_stroke + kMostShift - first, 1))};
}

std::optional<std::int64_t> FindPlace(const WriterPlace& place, std::int64_t first,
                                      std::span<const StenoKeys> strokes) {
  const std::int64_t end = first + std::ssize(strokes);
  const std::int64_t remembered = std::ssize(place.last_strokes);
  if (remembered == 0) {
    return place.next_stroke <= end ? std::optional(place.next_stroke) : std::nullopt;
  }
  const auto count_same = [&](std::int64_t next) {
    int same = 0;
    for (std::int64_t i = 0; i < remembered; ++i) {
      const std::int64_t at = next - remembered + i - first;
      if (at >= 0 && at < std::ssize(strokes)) same += strokes[at] == place.last_strokes[i];
    }
    return same;
  };
  std::int64_t best = place.next_stroke;
  int most = count_same(best);
  for (int shift = 1; shift <= kMostShift; ++shift) {
    for (const std::int64_t next : {place.next_stroke - shift, place.next_stroke + shift}) {
      if (const int same = count_same(next); same > most) {
        most = same;
        best = next;
      }
    }
  }
  const std::int64_t enough = (remembered + 1) / 2;
  return most >= enough ? std::optional(std::min(best, end)) : std::nullopt;
}

std::int64_t CountWritable(std::chrono::steady_clock::duration time) {
  return 1 + static_cast<std::int64_t>(Seconds(time) * kFastHand);
}

std::int64_t CountBehindInterrupted(std::chrono::steady_clock::duration time) {
  return time > kSoonestOnKeys ? CountWritable(time - kSoonestOnKeys) : 0;
}

bool CanHaveWritten(const FirstLook& look) { return look.since_command > kHandsOnKeys; }

std::chrono::milliseconds LongestPause(std::optional<std::int64_t> known, const FirstLook& look) {
  constexpr std::int64_t kForEach = 200, kShortest = 300, kLongest = 6000;
  const std::int64_t at_stake = std::min(look.end - known.value_or(0), CountByHurried(look));
  return std::chrono::milliseconds(std::clamp(at_stake * kForEach, kShortest, kLongest));
}

/// Nobody writes at full speed and stops at once, but a few quick strokes are possible.
bool IsStartDoubtful(std::optional<std::int64_t> known, const FirstLook& look) {
  if (look.was_killed || (known && look.is_of_interrupted)) return false;
  constexpr double kFewStrokes = 3;
  constexpr double kSteadyHand = 7;  // strokes a second
  if (!known || !CanHaveWritten(look)) return look.end > known.value_or(0);
  const double most = std::max(kFewStrokes, 1 + Seconds(look.since_command) * kSteadyHand);
  return static_cast<double>(look.end - *known) > most;
}

std::int64_t FindFirstNew(std::optional<std::int64_t> known, const FirstLook& look,
                          std::int64_t end) {
  const auto since_look = Clock::Get().Steady() - look.at;
  const std::int64_t first = known.value_or(0);
  const std::int64_t later = end - std::max(look.end, first);
  if (later > kMostAtOnce + CountWritable(since_look)) return end;
  if (known && look.is_of_interrupted) {
    return std::max(first, look.end - CountBehindInterrupted(look.since_command));
  }
  const bool is_doubtful = IsStartDoubtful(known, look);
  if (first >= look.end || !(is_doubtful || look.was_killed)) return first;
  // In an unknown file, the time since the command has gone into finding its length, and proves
  // nothing.
  const std::int64_t in_silence = known ? CountByHurried(look) : 0;
  const std::int64_t new_ones =
      is_doubtful && later == 0 ? in_silence : CountWritable(look.since_command);
  return std::max(first, look.end - new_ones);
}

/// Begins the exchange of a writer. One that is exchanged before it had the link hands on the place
/// that was meant for it.
void BeginExchange(const std::string& writer) {
  const std::lock_guard lock(exchange_mutex);
  if (exchanged_writer != writer) left_place.reset();
  exchanged_writer = writer;
  is_given = false;
}

bool IsExchanged(const std::string& writer) {
  const std::lock_guard lock(exchange_mutex);
  return exchanged_writer == writer && !is_given;
}

void GivePlace(const std::string& writer, WriterPlace place) {
  const std::lock_guard lock(exchange_mutex);
  exchanged_writer = writer;
  left_place = std::move(place);
  is_given = true;
}

void EndExchange() {
  const std::lock_guard lock(exchange_mutex);
  exchanged_writer.reset();
  left_place.reset();
}

void LeavePlace(const std::string& writer, WriterPlace place) {
  const std::lock_guard lock(exchange_mutex);
  if (exchanged_writer == writer && !is_given) left_place = std::move(place);
}

std::optional<WriterPlace> TakePlace(const std::string& writer) {
  const std::lock_guard lock(exchange_mutex);
  if (exchanged_writer != writer) return std::nullopt;
  exchanged_writer.reset();
  return std::exchange(left_place, std::nullopt);
}

}  // namespace quorvex
