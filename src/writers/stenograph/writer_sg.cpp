#include "writers/stenograph/writer_sg.h"

#include <algorithm>
#include <utility>

#include "core/log.h"
#include "core/post.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "writers/stenograph/requests.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using namespace stenograph;

constexpr auto kReplyLimit = 5s;
constexpr auto kStrokesLimit = 1500ms;
constexpr auto kLastLimit = 800ms;   ///< for each of two requests, when the writer is closed
constexpr auto kSilenceLimit = 1s;   ///< in the middle of a reply
constexpr auto kLongestReply = 10s;  ///< five seconds at 1200 baud, and some patience
constexpr auto kNoPortPause = 500ms;
constexpr auto kPause = 50ms;  ///< the machine needs it between a reply and the next request
constexpr auto kAwakening = 1s;
constexpr auto kWakingPause = 150ms;  ///< and this behind its first one
constexpr auto kFirstLimit = 1500ms;  ///< a machine that isn't awake yet is asked once more
constexpr int kMostWakeUps = 10;
constexpr int kMostDamaged = 10;
constexpr int kMostAttempts = 10;

constexpr char kRealtimeLine[] = "RTDATA";
constexpr char kDamagedAnswers[] = "its answers are damaged";

/// Tells the user that the machine fell silent in the last seconds of a job. That is noticed too
/// late for the job's report.
void WarnOfSilentEnd(const std::string& name) {
  WriteLog(name + ": no answer at the end");
  Post::Get().Send([name] {
    Prompts::Get().ShowText("The writer (" + name +
                                ") did not answer at the end.\nWhat was written in the last "
                                "seconds may be only in the writer.",
                            Buttons::kOk);
  });
}

}  // namespace

// --- Requests

std::optional<Reply> CWriterSG::Request(const std::string& request, std::uint8_t sequence,
                                        Time limit) {
  Pause(kPause);
  DiscardInput();
  has_answered_ = is_heard_ = false;
  ++sequence_;
  if (!Send(request)) {
    Pause(kNoPortPause);
    return std::nullopt;
  }
  ReplyParser parser;
  const Deadline latest = After(kLongestReply);
  for (Time patience = limit; !HasPassed(latest) && Await(patience); patience = kSilenceLimit) {
    if (!std::exchange(is_heard_, true)) heard_at_ = Clock::Get().Steady();
    parser.Add(TakeInput());
    while (std::optional<Reply> reply = parser.Next()) {
      // An answer that comes late belongs to a request that has been repeated since.
      has_answered_ = reply->sequence == sequence;
      if (has_answered_) return reply;
    }
  }
  return std::nullopt;
}

bool CWriterSG::IsWhole(const Reply& reply) const {
  // The oldest machines cut long replies short and say the length that they should have had.
  constexpr int kStentura400 = 0;
  return reply.intact &&
         (reply.size == 0 || reply.size == reply.data.size() || options_.type == kStentura400);
}

std::optional<CWriterSG::Strokes> CWriterSG::ReadKept(std::int64_t first, int count) {
  const Time limit = options_.mode == WriterMode::kMemory ? kReplyLimit
                     : IsStopping()                       ? kLastLimit
                                                          : kStrokesLimit;
  const std::optional<Reply> reply =
      Request(ReadStrokes(sequence_, static_cast<int>(first), count), sequence_, limit);
  if (!reply || !IsWhole(*reply)) return std::nullopt;
  return reply->size == 0 ? Strokes() : DecodeStrokes(reply->data);
}

// --- Getting to know the machine

/// Until the length of its file is known, nobody can tell which strokes are new. So a machine that
/// is awake is asked at once, and one that isn't gets its time afterwards.
bool CWriterSG::Greet() {
  sequence_ = 1;
  link_->RaiseRts();
  Send(std::string(18, '\0'));
  return ListFiles(1);
}

bool CWriterSG::WakeUp(bool is_first) {
  for (int attempt = 0; attempt < kMostWakeUps; ++attempt) {
    Pause(kPause);
    DiscardInput();
    Send(stenograph::WakeUp());
    const bool is_in_haste = is_first && attempt == 0;
    if (!is_in_haste) Pause(kAwakening);
    if (Await(is_in_haste ? kAwakening : 0s)) {
      DiscardUntilQuiet(kWakingPause);
      return true;
    }
    SetTrouble(kNoAnswer);
    held_at_first_.reset();  // another machine may get the cable
  }
  return false;
}

bool CWriterSG::ListFiles(int first_entry) {
  const bool realtime = options_.mode != WriterMode::kMemory;
  for (int silences = 0, damaged = 0; silences < kMostSilences && damaged < kMostAttempts;) {
    const bool is_first = silences == 0 && damaged == 0;
    if (!WakeUp(is_first)) return false;
    const std::optional<Reply> reply = Request(stenograph::ListFiles(first_entry, realtime),
                                               kListSequence, is_first ? kFirstLimit : kReplyLimit);
    if (reply && reply->intact) {
      files_ = ReadFileList(*reply);
      listed_at_ = heard_at_;
      return true;
    }
    SetTrouble(reply ? kDamagedAnswers : kNoAnswer);
    ++(reply ? damaged : silences);
  }
  return false;
}

// --- Its realtime file

bool CWriterSG::BeginRealtime() {
  std::optional<FirstLook> look;
  do {
    if (!OpenRealtimeFile()) return false;
    if (!look || listed_ < look->end) look = Look(listed_, listed_at_);
    GoTo(listed_);
    // The list of files may be late, so only an answer without strokes shows the end of the file.
  } while (!SkipToEnd());
  GoToStart(*look, resume_ ? kFewStrokes : kAlwaysAsk);
  return is_in_touch_ = true;
}

bool CWriterSG::OpenRealtimeFile() {
  while (Reach()) {
    if (files_.empty()) {
      SetEmpty();
    } else if (OpenListedFile()) {
      SetTrouble({});
      return true;
    } else if (!OfferRetry()) {
      return false;
    }
  }
  return false;
}

bool CWriterSG::OpenListedFile() {
  const stenograph::ListedFile& file = files_.front();
  SetHeld(file.strokes);
  if (!OpenFile(file.name)) return false;
  listed_ = file.strokes;
  return true;
}

bool CWriterSG::OpenFile(const std::string& name) {
  return is_file_open_ =
             Request(stenograph::OpenFile(name), kOpenSequence, kReplyLimit).has_value();
}

void CWriterSG::Listen() {
  if (known_files_.IsOutOfTouch()) LoseTouch();
  if (!is_in_touch_ && !TakeUpAgain()) return;
  if (!GoWhereTheUserSays()) return;
  if (ReadOn(true)) {
    damaged_ = 0;
    SetTrouble({});
  } else if (!has_answered_) {
    is_in_touch_ = false;
  } else if (++damaged_ >= kMostDamaged) {
    SetTrouble(kDamagedAnswers);
  }
}

/// Most silences are one lost answer, which isn't worth the seconds of a new greeting.
bool CWriterSG::TakeUpAgain() {
  if (!KeepLink()) {
    Pause(kPause);
    return false;
  }
  if (!held_at_first_) {
    if (!known_files_.last_strokes().empty() && IsSameFile() == true) return is_in_touch_ = true;
    if (!has_answered_) SetTrouble(kNoAnswer);
  }
  if (!Greet()) return false;
  if (files_.empty()) {
    held_at_first_ = 0;
    SetTrouble(kNoStrokeYet);
    return false;
  }
  const std::int64_t listed_before = listed_;
  if (!OpenListedFile()) return false;
  const bool is_new = held_at_first_ || listed_ < listed_before;
  const std::optional<bool> is_same = is_new ? false : IsSameFile();
  return is_in_touch_ = is_same == false ? GoToOtherFile() : is_same.has_value();
}

void CWriterSG::ResumeLink() {
  start_again_ = AskWhereToResume();
  StenographMachine::ResumeLink();
}

/// Goes to where the user wanted to go on when he resumed the link. False when the machine falls
/// silent on the way.
bool CWriterSG::GoWhereTheUserSays() {
  const WriterStart start = start_again_.exchange(WriterStart::kOther);
  if (start != WriterStart::kOther) MarkGap();
  if (start == WriterStart::kFirst) {
    BeginAgain(next_stroke_);
    GoTo(0);
  }
  if (start != WriterStart::kLast) return true;
  if (!SkipToEnd()) {
    start_again_ = start;
    return is_in_touch_ = false;
  }
  BeginAt(next_stroke_);
  return true;
}

/// The machine doesn't listen before it has finished speaking.
void CWriterSG::FetchLast() {
  DiscardUntilQuiet(kPause);
  StenographMachine::FetchLast();
}

void CWriterSG::SayGoodbye() {
  if (!link_->IsAlive()) return;
  const bool is_live = options_.mode == WriterMode::kRealtime && state() == State::kReady;
  if (std::exchange(is_file_open_, false)) {
    Request(CloseFile(), kCloseSequence, kLastLimit);
    if (is_live && !is_heard_ && link_->IsAlive()) WarnOfSilentEnd(options_.name);
  }
  DiscardUntilQuiet(kPause);
  Send(options_.mode == WriterMode::kRealtime ? EndRealtime() : EndReading());
  link_->WaitForOutput(200);
}

// --- The files in its memory

std::optional<std::vector<StoredNotes>> CWriterSG::ListMemory() {
  constexpr int kEntriesOfPage = 20, kLastEntry = 255;
  std::vector<StoredNotes> notes;
  for (int first_entry = 1;;) {
    int numbered = 0;
    std::string last;
    for (const ListedFile& file : files_) {
      const std::string number = file.Number();
      if (number.empty() && !file.IsRealtime()) continue;
      notes.push_back(
          {.line = file.IsRealtime() ? kRealtimeLine : number, .strokes = file.strokes});
      if (number.empty()) continue;
      ++numbered;
      last = number;
    }
    first_entry += kEntriesOfPage;
    const bool has_more = numbered > kEntriesOfPage / 2 && StringToInt(last) != 0;
    if (!has_more || first_entry > kLastEntry) return notes;
    if (!ListFiles(first_entry)) return std::nullopt;
  }
}

bool CWriterSG::OpenStoredFile(std::size_t index) {
  const auto notes = stored_notes();
  if (index >= notes.size()) return false;
  const std::string& line = notes[index].line;
  Order([this, name = line == kRealtimeLine ? kRealtimeName : "FILE." + line] {
    return OpenFile(name);
  });
  return !request_failed_;
}

void CWriterSG::ReadStoredStrokes(int first, int count) {
  Order([this, first, count] {
    const std::optional<Strokes> strokes = ReadKept(first, count);
    for (const StenoKeys& keys : strokes.value_or(Strokes())) {
      AddStroke(keys, GetLocalTimeBytes(), 0);
    }
    return strokes.has_value();
  });
}

void CWriterSG::CloseNotesFile() {
  Order([this] {
    is_file_open_ = false;
    return Request(CloseFile(), kCloseSequence, kStrokesLimit).has_value();
  });
}

}  // namespace quorvex
