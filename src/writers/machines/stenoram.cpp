#include "writers/machines/stenoram.h"

#include <algorithm>
#include <utility>

#include "core/log.h"
#include "core/time/clock.h"
#include "writers/machines/stenoram_records.h"
#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using namespace stenoram;
using namespace wire;

constexpr int kFirstStroke = 0;
constexpr int kLiveBlock = 50;
constexpr int kMemoryBlock = 100;
constexpr int kFailuresOfTrouble = 3;
constexpr int kMostFailures = 20;
constexpr auto kPause = 100ms;
constexpr auto kReplySilence = 750ms;
constexpr auto kLongestReply = 10s;
constexpr auto kPacingStep = 10ms;
constexpr auto kSlowestPacing = 90ms;

// In the data of a reply with strokes.
constexpr std::size_t kNumberAt = 2;
constexpr std::size_t kRecordsAt = 6;
constexpr std::size_t kNumberSize = 3;

}  // namespace

void CWriterSR::Converse() {
  if (options_.mode != WriterMode::kMemory) return FollowWriting();
  Download("StenoRAM", [this] { return ReadMemory(); });
}

// --- Requests

std::optional<std::string> CWriterSR::Exchange(const std::string& request, ReplyType type) {
  DiscardInput();
  pacing_ == 0ms ? void(Send(request)) : SendSlowly(request, pacing_);
  std::string bytes;
  for (const Deadline latest = After(kLongestReply); !HasPassed(latest) && Await(kReplySilence);) {
    bytes += TakeInput();
    while (const std::optional<Reply> reply = TakeReply(bytes)) {
      if (reply->type != type) continue;
      return reply->is_intact ? std::optional(reply->data) : std::nullopt;
    }
  }
  return std::nullopt;
}

std::optional<int> CWriterSR::GetStrokeCount() {
  const std::optional<std::string> data = Exchange(CountRequest(), ReplyType::kCount);
  if (!data || data->size() < 2) return std::nullopt;
  return static_cast<int>(NumberAt(*data, 0, kNumberSize));
}

/// Asks for strokes. The reply bears the number of its last stroke, or of its first, which shows
/// when it was meant for an earlier request.
std::optional<std::vector<StenoKeys>> CWriterSR::RequestStrokes(int first, int count) {
  const auto data = Exchange(StrokesRequest(first, count), ReplyType::kStrokes);
  if (!data || data->size() < kRecordsAt) return std::nullopt;
  const int number = static_cast<int>(NumberAt(*data, kNumberAt, kNumberSize));
  if (number < first && data->size() > kRecordsAt) return std::nullopt;
  const bool may_be_first = number - first <= 1;
  const int sent = may_be_first ? std::min(count, total_ - first) : number - first + 1;
  std::vector<StenoKeys> strokes;
  for (const auto& stroke : StenoRamDecoder().Decode(data->substr(kRecordsAt))) {
    if (std::ssize(strokes) < sent) strokes.push_back(stroke.keys);
  }
  return strokes;
}

KeptStrokes CWriterSR::Reader() {
  return [this](std::int64_t first, int count) {
    // Machines differ in what they say to a request for more than they have.
    const int held = static_cast<int>(std::clamp<std::int64_t>(total_ - first, 0, count));
    return held == 0 ? std::optional(std::vector<StenoKeys>())
                     : RequestStrokes(static_cast<int>(first), held);
  };
}

/// A machine that is only switched on while it's asked ever more slowly needs no slowness.
bool CWriterSR::Greet() {
  for (pacing_ = 0ms; pacing_ <= kSlowestPacing; pacing_ += kPacingStep) {
    if (!AskForCount()) continue;
    const Time slow = std::exchange(pacing_, 0ms);
    for (int attempt = 0; slow > 0ms && attempt < kFailuresOfTrouble; ++attempt) {
      if (AskForCount()) return true;
    }
    pacing_ = slow;
    return true;
  }
  return false;
}

bool CWriterSR::AskForCount() {
  Pause(kPause);
  const std::optional<int> count = GetStrokeCount();
  total_ = count.value_or(total_);
  return count.has_value();
}

// --- Realtime

bool CWriterSR::BeginRealtime() {
  if (!Connect()) return false;
  const int most_unasked = resume_ && total_ <= kFewStrokes ? kFewStrokes : kAlwaysAsk;
  next_stroke_ = static_cast<int>(ChooseStart(Look(total_, After(0ms)), total_, most_unasked,
                                              Reader(), [this] { return GetStrokeCount(); }));
  SetBeginning(next_stroke_, Reader());
  SetHeld(total_);
  BeginAt(next_stroke_);
  return true;
}

void CWriterSR::ResumeLink() {
  start_again_ = AskWhereToResume();
  MachineWriter::ResumeLink();
}

void CWriterSR::Listen() {
  const int before = next_stroke_;
  const Deadline asked = Clock::Get().Steady();
  const std::optional<int> total = GetStrokeCount();
  if (total && failures_ > 0) SetHeld(*total);
  if (total && FollowCount(*total) && FetchNewStrokes(asked)) {
    failures_ = 0;
    SetTrouble({});
  } else if (++failures_ >= kFailuresOfTrouble) {
    SetTrouble(total ? "its answers are damaged" : kNoAnswer);
  }
  if (next_stroke_ == before) Pause(kPause);
}

/// Goes on in the memory that the machine has now. False when it falls silent again.
bool CWriterSR::FollowCount(int total) {
  const int before = std::exchange(total_, total);
  const bool may_be_other = total < before || failures_ > 0 || known_files_.IsOutOfTouch();
  if (may_be_other && !FollowFile(total < before)) {
    total_ = before;
    return false;
  }
  known_files_.MarkHeard();
  const WriterStart start = start_again_.exchange(WriterStart::kOther);
  if (start == WriterStart::kFirst) BeginAgain(std::exchange(next_stroke_, kFirstStroke));
  if (start == WriterStart::kLast) next_stroke_ = std::max(total, kFirstStroke);
  if (start == WriterStart::kOther) return true;
  known_files_.ForgetLast();
  MarkGap();
  return true;
}

/// After a silence, another machine may have the cable. False when it doesn't answer well.
bool CWriterSR::FollowFile(bool was_cleared) {
  const std::optional<bool> is_same =
      was_cleared ? false : known_files_.IsSame(next_stroke_, Reader());
  if (is_same != false) return is_same.has_value();
  const auto first = ChangeFile(next_stroke_, Reader(), [this](std::int64_t) { return total_; });
  if (first) next_stroke_ = static_cast<int>(*first);
  return first.has_value();
}

/// The machine was asked at that time how many strokes it has. It is asked for them from the last
/// one on that has come already. False when it gives none.
bool CWriterSR::FetchNewStrokes(Deadline asked) {
  if (next_stroke_ >= total_) {
    SetCaughtUp(asked);
    return true;
  }
  const int repeated = next_stroke_ == kFirstStroke ? 0 : 1;
  const auto strokes = RequestStrokes(next_stroke_ - repeated,
                                      std::min(total_ - next_stroke_, kLiveBlock) + repeated);
  if (!strokes || std::ssize(*strokes) <= repeated) return false;
  const std::vector<StenoKeys> fresh(strokes->begin() + repeated, strokes->end());
  const int first = std::exchange(next_stroke_, next_stroke_ + static_cast<int>(fresh.size()));
  AddKeptStrokes(fresh, first, std::max(total_ - next_stroke_, 0));
  known_files_.Add(fresh);
  if (next_stroke_ >= total_) SetCaughtUp(asked);
  return true;
}

/// Fetches the last strokes from a machine that still answers. Its first answer may be to the
/// request that the end has interrupted.
void CWriterSR::FetchLast() {
  const bool answers = failures_ < kFailuresOfTrouble && KeepLink() && GetStrokeCount();
  const Deadline asked = Clock::Get().Steady();
  const std::optional<int> total = answers ? GetStrokeCount() : std::nullopt;
  if (total && FollowCount(*total)) FetchNewStrokes(asked);
  LeaveOff(next_stroke_, known_files_.last_strokes());
}

// --- Its memory

/// The count may include records that are no strokes, so a short block can be the last.
bool CWriterSR::ReadMemory() {
  bool was_short = false;
  while (downloaded_.strokes() < total_) {
    ShowProgress(downloaded_.strokes(), total_);
    Pause(kPause);
    const auto strokes = RequestStrokes(downloaded_.strokes(), kMemoryBlock);
    if (!strokes || strokes->empty()) {
      if (++failures_ == (was_short ? kFailuresOfTrouble : kMostFailures)) return was_short;
      continue;
    }
    failures_ = 0;
    was_short = strokes->size() < kMemoryBlock;
    for (const StenoKeys& keys : *strokes) downloaded_.Add(keys);
  }
  return true;
}

std::vector<StenoRamStoredNotes::Stroke> StenoRamStoredNotes::Decode(const std::filesystem::path&,
                                                                     std::string_view content) {
  constexpr std::size_t kHeaderSize = 1024;
  const auto decoded =
      StenoRamDecoder().Decode(content.substr(std::min(content.size(), kHeaderSize)));
  // Strokes before the first time of day were written just before it.
  const auto timed =
      std::ranges::find_if(decoded, [](const auto& stroke) { return stroke.time.has_value(); });
  const StrokeTime first = timed == decoded.end() ? StrokeTime() : *timed->time;
  std::vector<Stroke> strokes;
  for (const auto& [keys, written] : decoded) {
    const StrokeTime time = written.value_or(first);
    strokes.push_back({keys, time, (TimeBytesToMs(time) - TimeBytesToMs(first) + kDayMs) % kDayMs});
  }
  return strokes;
}

}  // namespace quorvex
