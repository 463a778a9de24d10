#include "writers/stenograph/writer_sg.h"

#include <algorithm>
#include <utility>

#include "core/log.h"
#include "core/post.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "string_ids/writers.h"
#include "writers/realtime_command.h"
#include "writers/stenograph/requests.h"

namespace quorvex {
namespace {

using std::chrono::milliseconds;
using std::chrono::seconds;
using namespace stenograph;

constexpr milliseconds kReplyLimit{5000};
constexpr milliseconds kStrokesLimit{1500};
constexpr milliseconds kSilenceLimit{1000};   ///< in the middle of a reply
constexpr milliseconds kLongestReply{10000};  ///< five seconds at 1200 baud, and some patience
constexpr milliseconds kNoPortPause{500};
constexpr milliseconds kLeaveLimit{2000};
constexpr milliseconds kPause{50};  ///< the machine needs it between a reply and the next request
constexpr milliseconds kWakingPause{150};  ///< and this behind its first one
constexpr milliseconds kFirstLimit{1500};  ///< a machine that isn't awake yet is asked once more
constexpr int kMostWakeUps = 10;
constexpr int kMostPortAttempts = 6;  ///< longer than the writer before takes to give the port free
constexpr int kMostDamaged = 10;
constexpr int kMostAttempts = 10;
constexpr int kMostSilences = 3;
constexpr int kStrokesAtATime = 128;

constexpr char kRealtimeLine[] = "RTDATA";
constexpr char kRealtimeName[] = "REALTIME.000";

constexpr char kNoAnswer[] = "no answer";
constexpr char kDamagedAnswers[] = "its answers are damaged";
constexpr char kNoStrokeYet[] = "write a stroke to connect";

/// A machine that fell silent in the last seconds of a job was not missed in time for the report.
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

void CWriterSG::Open(bool resume) {
  opened_at_ = RealtimeCommand::GivenAt();
  CWriter::Open(resume);
  resume_ = resume;
  SetState(State::kConnecting);
  Next(&CWriterSG::StartOver, milliseconds(0));
  StartReaderThread();
}

// --- The chain of steps

milliseconds CWriterSG::Poll() {
  PickUpBytes();
  if (until_ == Until::kAnswer && !answer_) answer_ = TakeAnswer();
  const auto now = Clock::Get().Steady();
  if (!unsaid_.empty()) {
    if (now < listens_from_) return std::chrono::ceil<milliseconds>(listens_from_ - now);
    Speak();
  }
  if (next_ && (HasCome() || now >= due_)) {
    const Step step = std::exchange(next_, nullptr);
    (this->*step)();
    return milliseconds(0);
  }
  if (!next_) {
    std::unique_lock lock(order_mutex_);
    if (const auto order = std::exchange(order_, nullptr)) {
      lock.unlock();
      order();
      return milliseconds(0);
    }
  }
  constexpr milliseconds kLongRest{500};
  if (!next_) return kLongRest;
  const auto until = until_ == Until::kQuiet && heard_ ? std::min(due_, quiet_from_) : due_;
  return std::clamp(std::chrono::ceil<milliseconds>(until - now), milliseconds(1), kLongRest);
}

void CWriterSG::PickUpBytes() {
  const auto now = Clock::Get().Steady();
  if (!HasPort()) {
    // What was asked has gone with the cable.
    if (until_ == Until::kReply) due_ = std::min(due_, now + kNoPortPause);
    return;
  }
  const std::string bytes = link_->ReadAvailable();
  if (bytes.empty()) return;
  if (!std::exchange(heard_, true)) heard_at_ = now;
  quiet_from_ = now + kWakingPause;
  if (until_ == Until::kReply) due_ = std::min(latest_, now + kSilenceLimit);
  parser_.Add(bytes);
  while (auto reply = parser_.Next()) {
    listens_from_ = now + kPause;
    // An answer that comes late belongs to a request that has been repeated since.
    if (reply->sequence == awaited_) reply_ = std::move(reply);
  }
}

bool CWriterSG::HasCome() const {
  switch (until_) {
    case Until::kQuiet:
      return heard_ && Clock::Get().Steady() >= quiet_from_;
    case Until::kReply:
      return reply_.has_value();
    case Until::kAnswer:
      return answer_.has_value();
    case Until::kTimeIsUp:
      return false;
  }
  return false;
}

void CWriterSG::Next(Step step, milliseconds wait, Until until) {
  next_ = step;
  until_ = until;
  due_ = Clock::Get().Steady() + wait;
}

void CWriterSG::Say(std::string request, Step step, milliseconds wait, Until until) {
  unsaid_ = std::move(request);
  patience_ = wait;
  Next(step, wait, until);
}

void CWriterSG::Speak() {
  const bool written = Write(std::exchange(unsaid_, {}));
  const auto now = Clock::Get().Steady();
  due_ = now + (written ? patience_ : kNoPortPause);
  latest_ = now + kLongestReply;
}

bool CWriterSG::Write(const std::string& request) {
  parser_.Clear();
  reply_.reset();
  heard_ = false;
  return HasPort() && link_->WriteString(request) > 0;
}

void CWriterSG::Request(const std::string& request, std::uint8_t sequence, milliseconds wait,
                        Step on_reply) {
  awaited_ = sequence;
  ++sequence_;
  Say(request, on_reply, wait, Until::kReply);
}

void CWriterSG::RequestStrokes(int first, int count, milliseconds wait, Step on_reply) {
  Request(ReadStrokes(sequence_, first, count), sequence_, wait, on_reply);
}

void CWriterSG::AskUser(std::function<int()> question, Step on_answer) {
  answer_.reset();
  Ask(std::move(question));
  Next(on_answer, std::chrono::hours(24 * 365), Until::kAnswer);
}

// --- Getting to know the machine

void CWriterSG::StartOver() {
  wake_ups_ = attempts_ = silences_ = 0;
  first_entry_ = 1;
  listed_.clear();
  Greet();
}

/// Until the length of its file is known, nobody can tell which strokes are new. So a machine that
/// is awake is asked at once, and one that isn't gets its time afterwards.
void CWriterSG::Greet() {
  if (!HasPort()) {
    return ++attempts_ < kMostPortAttempts ? Next(&CWriterSG::Greet, kNoPortPause) : GiveUp();
  }
  attempts_ = 0;
  sequence_ = 1;
  link_->RaiseRts();
  Say(std::string(18, '\0'), &CWriterSG::WakeUp, wake_ups_ == 0 ? kPause : seconds(1));
}

void CWriterSG::WakeUp() {
  if (wake_ups_++ == kMostWakeUps) return GiveUp();
  const bool is_first = silences_ == 0 && attempts_ == 0;
  Say(stenograph::WakeUp(), &CWriterSG::OnAwake, seconds(1),
      is_first ? Until::kQuiet : Until::kTimeIsUp);
}

void CWriterSG::OnAwake() {
  if (!heard_) {
    SetTrouble(kNoAnswer);
    return HasPort() ? WakeUp() : Greet();
  }
  wake_ups_ = 0;
  const bool realtime = options_.mode != WriterMode::kMemory;
  Request(ListFiles(first_entry_, realtime), kListSequence,
          silences_ == 0 ? kFirstLimit : kReplyLimit, &CWriterSG::OnList);
}

void CWriterSG::OnList() {
  if (!reply_) {
    SetTrouble(kNoAnswer);
    return ++silences_ < kMostSilences ? WakeUp() : GiveUp();
  }
  if (!reply_->intact) {
    SetTrouble(kDamagedAnswers);
    return ListAgain();
  }
  if (!has_flowed_) SetTrouble({});
  const auto files = ReadFileList(*reply_);
  if (options_.mode == WriterMode::kMemory) return OnMemoryListed(files);
  if (files.empty()) {
    SetTrouble(kNoStrokeYet);
    was_empty_ = true;
    if (has_flowed_) return WakeUp();
    return AskUser([] { return ShowAlert(str::kWriterNeedsAStroke); }, &CWriterSG::ListAgain);
  }
  realtime_file_ = files.front();
  SetHeld(realtime_file_.strokes);
  if (!has_flowed_) return FindStart();
  Request(OpenFile(realtime_file_.name), kOpenSequence, kReplyLimit, &CWriterSG::OnReopened);
}

void CWriterSG::ListAgain() { ++attempts_ < kMostAttempts ? WakeUp() : GiveUp(); }

void CWriterSG::GiveUp() {
  // In the midst of testimony no box takes the keys: the status bar tells.
  if (has_flowed_) return Next(&CWriterSG::StartOver, kNoPortPause);
  if (trouble().empty()) SetTrouble(kNoAnswer);
  AskUser([name = options_.name, why = trouble()] { return AskToTryAgain(name, why); },
          &CWriterSG::OnRetryChosen);
}

void CWriterSG::OnRetryChosen() {
  if (!*answer_) return SetState(State::kFailed);
  StartOver();
}

// --- Its realtime file

void CWriterSG::FindStart() {
  if (!place_) place_ = TakePlace(options_.name);
  listed_strokes_ = realtime_file_.strokes;
  if (!look_ || listed_strokes_ < look_->end) {
    const auto waited = place_ ? place_->waited : std::chrono::seconds();
    look_ = {.end = listed_strokes_,
             .since_command = heard_at_ - opened_at_ + waited,
             .was_killed = waited.count() > 0,
             .at = heard_at_};
  }
  Request(OpenFile(realtime_file_.name), kOpenSequence, kReplyLimit, &CWriterSG::OnRealtimeOpened);
}

void CWriterSG::OnRealtimeOpened() {
  if (!reply_) return GiveUp();
  file_open_ = true;
  silences_ = 0;
  place_ && !was_empty_ ? LookForPlace() : PassOver();
}

void CWriterSG::LookForPlace() {
  const KeptRange range = FindRangeAround(*place_);
  RequestStrokes(static_cast<int>(range.first), range.count, kStrokesLimit,
                 &CWriterSG::OnPlaceRead);
}

void CWriterSG::OnPlaceRead() {
  if (!IsReplyWhole()) {
    SetTrouble(reply_ ? kDamagedAnswers : kNoAnswer);
    return ++silences_ == kMostWakeUps ? GiveUp() : LookForPlace();
  }
  const std::int64_t first = FindRangeAround(*place_).first;
  const std::vector<StenoKeys> strokes = DecodeStrokes(reply_->data);
  known_ = FindPlace(*place_, first, strokes);
  if (!known_ || !place_->is_of_job) return PassOver();
  next_stroke_ = static_cast<int>(*known_);
  Remember({strokes.begin(), strokes.begin() + std::max<std::int64_t>(*known_ - first, 0)});
  BeginReading();
}

/// The list of files may be late, so only an answer without strokes shows the end of the file.
void CWriterSG::PassOver() {
  next_stroke_ = static_cast<int>(look_->end);
  catching_up_ = true;
  ReadOn();
}

/// The user is asked once the end of the file is known: what is written while the question stands
/// there belongs to the job.
void CWriterSG::OnEndFound() {
  const int end = next_stroke_;
  if (!has_flowed_ && !was_empty_ && end == look_->end && IsStartDoubtful(known_, *look_) &&
      Clock::Get().Steady() - look_->at < LongestPause(known_, *look_)) {
    return ReadOn();
  }
  catching_up_ = false;
  if (has_flowed_) return BeginReading();
  if (!was_empty_) SetDoubtful(look_->end);
  next_stroke_ = was_empty_ ? 0 : static_cast<int>(FindFirstNew(known_, *look_, end));
  if (next_stroke_ != end) last_strokes_.clear();
  // After a break nobody knows for which job the machine has begun another file.
  const bool is_unknown_file = place_ && place_->is_of_job;
  const bool asks = options_.ask_where_to_start && (!resume_ || next_stroke_ > kFewStrokes);
  if (was_empty_ || !(asks || is_unknown_file)) return BeginReading();
  AskUser(AskWhereToStart, &CWriterSG::OnStartChosen);
}

void CWriterSG::OnStartChosen() {
  if (*answer_ != kAfterLastStroke) {
    next_stroke_ = *answer_;
    last_strokes_.clear();
  }
  BeginReading();
}

void CWriterSG::BeginReading() {
  has_flowed_ = true;
  BeginAt(next_stroke_);
  SetState(State::kReady);
  ReadOn();
}

void CWriterSG::ReadOn() {
  const WriterStart start = start_again_.exchange(WriterStart::kOther);
  if (start == WriterStart::kFirst) {
    next_stroke_ = 0;
    last_strokes_.clear();
  }
  if (start == WriterStart::kLast) catching_up_ = true;
  RequestStrokes(next_stroke_, kStrokesAtATime, kStrokesLimit, &CWriterSG::OnStrokes);
}

void CWriterSG::OnStrokes() {
  if (!reply_ && has_flowed_) return CheckFile();
  if (!reply_) {
    SetTrouble(kNoAnswer);
    return ++silences_ == kMostWakeUps ? GiveUp() : ReadOn();
  }
  if (TakeStrokes()) {
    damaged_ = 0;
    SetTrouble({});
  } else if (++damaged_ >= kMostDamaged) {
    SetTrouble(kDamagedAnswers);
  }
  reply_->size == 0 && catching_up_ ? OnEndFound() : ReadOn();
}

bool CWriterSG::IsReplyWhole() const {
  if (!reply_ || !reply_->intact) return false;
  // The oldest machines cut long replies short and say the length that they should have had.
  constexpr int kStentura400 = 0;
  return reply_->size == 0 || reply_->size == reply_->data.size() || options_.type == kStentura400;
}

/// Decodes the strokes of a good reply. False for one that has to be asked for again.
bool CWriterSG::TakeStrokes() {
  if (!IsReplyWhole()) return false;
  buffer_ = reply_->size == 0 ? std::string() : std::move(reply_->data);
  DecodeBuffer();
  buffer_.clear();
  return true;
}

void CWriterSG::ResumeLink() {
  start_again_ = AskWhereToResume();
  CWriter::ResumeLink();
}

// --- After a break

void CWriterSG::Remember(const std::vector<StenoKeys>& strokes) {
  last_strokes_.insert(last_strokes_.end(), strokes.begin(), strokes.end());
  const std::ptrdiff_t too_many = std::ssize(last_strokes_) - kStrokesRemembered;
  if (too_many > 0) last_strokes_.erase(last_strokes_.begin(), last_strokes_.begin() + too_many);
}

/// Most silences are one lost answer, which isn't worth the seconds of a new greeting.
void CWriterSG::CheckFile() {
  if (last_strokes_.empty()) return StartOver();
  ReadLastStrokes(&CWriterSG::OnFileChecked);
}

void CWriterSG::ReadLastStrokes(Step on_reply) {
  const int count = static_cast<int>(last_strokes_.size());
  RequestStrokes(next_stroke_ - count, count, kStrokesLimit, on_reply);
}

void CWriterSG::OnFileChecked() {
  if (reply_ && reply_->intact && DecodeStrokes(reply_->data) == last_strokes_) return ReadOn();
  if (!reply_) SetTrouble(kNoAnswer);
  StartOver();
}

void CWriterSG::OnReopened() {
  if (!reply_) return StartOver();
  const bool has_shrunk = realtime_file_.strokes < listed_strokes_;
  listed_strokes_ = realtime_file_.strokes;
  if (has_shrunk) return BeginNewFile();
  last_strokes_.empty() ? ReadOn() : ReadLastStrokes(&CWriterSG::OnReopenedChecked);
}

/// The listed length alone doesn't tell: it may lag behind, and a new file may be long already.
void CWriterSG::OnReopenedChecked() {
  if (!reply_ || !reply_->intact) return StartOver();
  const std::vector<StenoKeys> strokes = DecodeStrokes(reply_->data);
  const bool begins_alike = std::ranges::mismatch(strokes, last_strokes_).in1 == strokes.end();
  const bool is_cut_answer = !strokes.empty() && listed_strokes_ >= next_stroke_;
  begins_alike && (strokes.size() == last_strokes_.size() || is_cut_answer) ? ReadOn()
                                                                            : BeginNewFile();
}

void CWriterSG::BeginNewFile() {
  WriteLog(options_.name + ": a new realtime file, read from its first stroke");
  SetGap();
  next_stroke_ = 0;
  last_strokes_.clear();
  ReadOn();
}

// --- The files in its memory

void CWriterSG::OnMemoryListed(const std::vector<ListedFile>& files) {
  constexpr int kEntriesOfPage = 20;
  int numbered = 0;
  std::string last;
  for (const auto& file : files) {
    const std::string number = file.Number();
    if (number.empty() && !file.IsRealtime()) continue;
    listed_.push_back(
        {.line = file.IsRealtime() ? kRealtimeLine : number, .strokes = file.strokes});
    if (!number.empty()) {
      ++numbered;
      last = number;
    }
  }
  constexpr int kLastEntry = 255;
  const bool has_more = numbered > kEntriesOfPage / 2 && StringToInt(last) != 0;
  if (has_more && first_entry_ + kEntriesOfPage <= kLastEntry) {
    first_entry_ += kEntriesOfPage;
    return WakeUp();
  }
  SetStoredNotes(std::exchange(listed_, {}));
  SetState(State::kReady);
}

/// Gives the reader thread something to do for the engine's.
void CWriterSG::Order(std::function<void()> request) {
  if (options_.mode != WriterMode::kMemory || state() != State::kReady || busy_) {
    request_failed_ = true;
    return;
  }
  busy_ = true;
  request_failed_ = false;
  {
    std::lock_guard lock(order_mutex_);
    order_ = std::move(request);
  }
  WakeReader();
}

void CWriterSG::Finish(bool answered) {
  request_failed_ = !answered;
  busy_ = false;
}

bool CWriterSG::OpenStoredFile(std::size_t index) {
  const auto notes = stored_notes();
  if (index >= notes.size()) return false;
  const std::string& line = notes[index].line;
  Order([this, name = line == kRealtimeLine ? kRealtimeName : "FILE." + line] {
    Request(OpenFile(name), kOpenSequence, kReplyLimit, &CWriterSG::OnFileOpened);
  });
  return !request_failed_;
}

void CWriterSG::OnFileOpened() {
  file_open_ = reply_.has_value();
  Finish(file_open_);
}

void CWriterSG::ReadStoredStrokes(int first, int count) {
  Order([this, first, count] {
    RequestStrokes(first, count, kReplyLimit, &CWriterSG::OnStoredStrokes);
  });
}

void CWriterSG::OnStoredStrokes() { Finish(TakeStrokes()); }

void CWriterSG::CloseNotesFile() {
  Order([this] { Request(CloseFile(), kCloseSequence, kLeaveLimit, &CWriterSG::OnFileClosed); });
}

void CWriterSG::OnFileClosed() {
  file_open_ = false;
  Finish(reply_.has_value());
}

void CWriterSG::DecodeBuffer() {
  const std::vector<StenoKeys> strokes = DecodeStrokes(buffer_);
  const int first = std::exchange(next_stroke_, next_stroke_ + static_cast<int>(strokes.size()));
  Remember(strokes);
  if (catching_up_) return;
  if (options_.mode == WriterMode::kMemory) {
    for (const StenoKeys& keys : strokes) AddStroke(keys, GetLocalTimeBytes(), 0);
    return;
  }
  // Behind a full answer there are more.
  const bool is_full = strokes.size() == kStrokesAtATime;
  const int listed = std::max(listed_strokes_ - next_stroke_, 0);
  AddKeptStrokes(strokes, first, is_full ? std::max(listed, kStrokesAtATime) : 0);
  if (!is_full) SetCaughtUp();
}

// --- Leaving

/// The machine doesn't listen before it has finished speaking.
void CWriterSG::HearOut(std::chrono::steady_clock::time_point end) {
  while (std::chrono::steady_clock::now() < end && link_->WaitForInput(kPause.count())) {
    PickUpBytes();
  }
}

void CWriterSG::TakeLeave() {
  const bool is_live = options_.mode == WriterMode::kRealtime && has_flowed_ && !catching_up_;
  if (is_live) {
    LeavePlace(options_.name, {next_stroke_, last_strokes_});
  } else if (place_) {
    LeavePlace(options_.name, *place_);
  }
  if (!link_->IsAlive()) return;
  const bool seemed_well = has_flowed_ && state() == State::kReady;
  const auto end = std::chrono::steady_clock::now() + kLeaveLimit;
  HearOut(end);
  if (std::exchange(file_open_, false)) {
    awaited_ = kCloseSequence;
    Write(CloseFile());
    while (!reply_ && std::chrono::steady_clock::now() < end && link_->IsAlive()) HearOut(end);
    if (seemed_well && !heard_ && link_->IsAlive()) WarnOfSilentEnd(options_.name);
  }
  Write(options_.mode == WriterMode::kRealtime ? EndRealtime() : EndReading());
  link_->WaitForOutput(200);
}

}  // namespace quorvex
