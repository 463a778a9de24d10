#include "writers/stenograph/stenograph_machine.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "core/log.h"

namespace quorvex {

void StenographMachine::Converse() {
  if (options_.mode != WriterMode::kMemory) return FollowWriting();
  std::optional<std::vector<StoredNotes>> files;
  while (!files) {
    if (!Connect()) return;
    files = ListMemory();
  }
  SetStoredNotes(std::move(*files));
  SetState(State::kReady);
  ServeOrders();
}

// --- Realtime

bool StenographMachine::SkipToEnd() {
  for (int silences = 0; silences < kMostSilences;) {
    const std::optional<int> strokes = ReadOn(false);
    if (strokes == 0) return true;
    silences = strokes ? 0 : silences + 1;
  }
  return false;
}

void StenographMachine::GoToStart(const FirstLook& look, int most_unasked) {
  const auto read = [this](std::int64_t first, int count) { return ReadKept(first, count); };
  const auto count = [this] { return SkipToEnd() ? std::optional(next_stroke_) : std::nullopt; };
  const std::int64_t start =
      was_empty_ ? 0 : ChooseStart(look, next_stroke_, most_unasked, read, count);
  if (start != next_stroke_) GoTo(start);
  BeginAt(start);
}

std::optional<int> StenographMachine::ReadOn(bool queue) {
  const std::optional<Strokes> strokes = ReadKept(next_stroke_, MostAtOnce());
  if (!strokes) return std::nullopt;
  const int count = static_cast<int>(strokes->size());
  const std::int64_t first = std::exchange(next_stroke_, next_stroke_ + count);
  // Behind a full answer there are more.
  const bool is_full = count == MostAtOnce();
  const std::int64_t following = std::max<std::int64_t>(listed_ - next_stroke_, count);
  if (queue) AddKeptStrokes(*strokes, first, is_full ? following : 0);
  if (queue && !is_full) SetCaughtUp();
  last_strokes_.insert(last_strokes_.end(), strokes->begin(), strokes->end());
  const std::ptrdiff_t too_many = std::ssize(last_strokes_) - kStrokesRemembered;
  if (too_many > 0) last_strokes_.erase(last_strokes_.begin(), last_strokes_.begin() + too_many);
  return count;
}

std::optional<bool> StenographMachine::IsSameFile() {
  const int count = static_cast<int>(last_strokes_.size());
  if (count == 0) return true;
  // One short answer may have been cut; a file that is short stays so.
  for (int attempt = 0; attempt < kMostSilences; ++attempt) {
    const std::optional<Strokes> strokes = ReadKept(next_stroke_ - count, count);
    if (!strokes) return std::nullopt;
    if (*strokes == last_strokes_) return true;
  }
  return false;
}

void StenographMachine::GoTo(std::int64_t stroke) {
  next_stroke_ = stroke;
  last_strokes_.clear();
}

bool StenographMachine::ChangeFile() {
  const WriterPlace left{.next_stroke = next_stroke_, .last_strokes = last_strokes_};
  std::optional<bool> is_known = false;
  for (const WriterPlace& place : std::views::reverse(left_files_)) {
    next_stroke_ = place.next_stroke;
    last_strokes_ = place.last_strokes;
    is_known = IsSameFile();
    if (is_known != false) break;
  }
  if (!is_known) {
    next_stroke_ = left.next_stroke;
    last_strokes_ = left.last_strokes;
    return false;
  }
  // Fewer strokes may begin another file as well, and what was passed over then would be lost.
  if (std::ssize(left.last_strokes) == kStrokesRemembered) left_files_.push_back(left);
  SetGap();
  WriteLog(options_.name + (*is_known ? ": an earlier realtime file, read on where it was left"
                                      : ": a new realtime file, read from its first stroke"));
  if (!*is_known) GoTo(0);
  return true;
}

void StenographMachine::FetchLast() {
  if (is_in_touch_) ReadOn(true);
  LeaveOff(next_stroke_, last_strokes_);
}

// --- The files in its memory

void StenographMachine::ServeOrders() {
  for (;;) {
    std::unique_lock lock(order_mutex_);
    const std::function<bool()> order = std::exchange(order_, nullptr);
    lock.unlock();
    if (!order) {
      AwaitWakening();
      continue;
    }
    request_failed_ = !order();
    busy_ = false;
  }
}

void StenographMachine::Order(std::function<bool()> request) {
  request_failed_ = options_.mode != WriterMode::kMemory || state() != State::kReady || busy_;
  if (request_failed_) return;
  busy_ = true;
  {
    std::lock_guard lock(order_mutex_);
    order_ = std::move(request);
  }
  WakeReader();
}

}  // namespace quorvex
