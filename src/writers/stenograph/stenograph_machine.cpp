#include "writers/stenograph/stenograph_machine.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "core/prompts.h"
#include "core/time/clock.h"
#include "string_ids/writers.h"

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

bool StenographMachine::Reach() {
  if (!has_first_stroke_) return Connect();
  Pause(kIdle);
  return Greet() || Connect();
}

void StenographMachine::SetEmpty() {
  SetTrouble(kNoStrokeYet);
  if (has_first_stroke_) return;
  if (place()) known_files_.Remember(*place());  // that machine may come back
  BeginAt(0);
  SetBeginning(0, Reader());
  has_first_stroke_ = std::make_shared<std::atomic<bool>>(false);
  Tell([has_come = has_first_stroke_] {
    if (!*has_come) ShowAlert(str::kWriterNeedsAStroke);
  });
}

void StenographMachine::GoToStart(const FirstLook& look, int most_unasked) {
  const auto count = [this] { return SkipToEnd() ? std::optional(next_stroke_) : std::nullopt; };
  if (has_first_stroke_) {
    *has_first_stroke_ = true;
    // The stroke that was to wake the machine may have been a star.
    SetDoubtful(next_stroke_);
    if (place() && place()->is_of_job && place()->next_stroke > 0) MarkGap();
  }
  const std::int64_t start = has_first_stroke_
                                 ? FindLeft(Reader()).next_stroke
                                 : ChooseStart(look, next_stroke_, most_unasked, Reader(), count);
  next_stroke_ = start;
  SetBeginning(start, Reader());
  BeginAt(start);
}

std::optional<int> StenographMachine::ReadOn(bool queue) {
  const Deadline asked = Clock::Get().Steady();
  const std::optional<Strokes> strokes = ReadKept(next_stroke_, MostAtOnce());
  if (!strokes) return std::nullopt;
  const int count = static_cast<int>(strokes->size());
  const std::int64_t first = std::exchange(next_stroke_, next_stroke_ + count);
  // Behind a full answer there are more.
  const bool is_full = count == MostAtOnce();
  const std::int64_t following = std::max<std::int64_t>(listed_ - next_stroke_, count);
  if (queue) AddKeptStrokes(*strokes, first, is_full ? following : 0);
  if (queue && !is_full) {
    SetHeld(next_stroke_);
    SetCaughtUp(asked);
  }
  known_files_.Add(*strokes);
  known_files_.MarkHeard();
  return count;
}

void StenographMachine::LoseTouch() {
  is_in_touch_ = false;
  SetHeld(std::numeric_limits<std::int64_t>::max());
}

KeptStrokes StenographMachine::Reader() {
  return [this](std::int64_t first, int count) { return ReadKept(first, count); };
}

std::optional<bool> StenographMachine::IsSameFile() {
  return known_files_.IsSame(next_stroke_, Reader());
}

void StenographMachine::GoTo(std::int64_t stroke) {
  next_stroke_ = stroke;
  known_files_.ForgetLast();
}

bool StenographMachine::GoToOtherFile() {
  const auto count = [this](std::int64_t at_least) { return CountHeld(at_least); };
  const std::optional<std::int64_t> first = ChangeFile(next_stroke_, Reader(), count);
  if (first) next_stroke_ = *first;
  return first.has_value();
}

std::optional<std::int64_t> StenographMachine::CountHeld(std::int64_t at_least) {
  std::int64_t held = std::max(at_least, listed_);
  for (int silences = 0; silences < kMostSilences;) {
    const std::optional<Strokes> strokes = ReadKept(held, MostAtOnce());
    if (strokes && strokes->empty()) return held;
    silences = strokes ? 0 : silences + 1;
    if (strokes) held += std::ssize(*strokes);
  }
  return std::nullopt;
}

void StenographMachine::FetchLast() {
  if (is_in_touch_) ReadOn(true);
  LeaveOff(next_stroke_, known_files_.last_strokes());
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
