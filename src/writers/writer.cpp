#include "writers/writer.h"

#include <algorithm>
#include <fstream>
#include <utility>

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include "core/log.h"
#include "core/post.h"
#include "core/time/clock.h"
#include "writers/links/packet_link.h"
#include "writers/notes/stroke_file.h"
#include "writers/notes/waiting_strokes.h"
#include "writers/session_link.h"
#include "writers/writer_exchange.h"
#include "writers/writer_questions.h"

namespace quorvex {
namespace {

using std::chrono::milliseconds;

constexpr milliseconds kPortAttempts{500};
/// What comes so soon after a machine had no more is live.
constexpr std::chrono::seconds kLiveInterval{1};
/// Some machines send their strokes unasked. Only their silence to the next request shows that the
/// cable is out.
constexpr std::chrono::seconds kUnnoticed{1};
/// Longer than a stroke is on its way from a machine that can't be asked for it.
constexpr milliseconds kOnTheWay{100};

}  // namespace

/// Posted tasks reach this and not the writer, which may have gone by the time they run.
struct CWriter::Desk {
  Desk() : bell(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {}
  ~Desk() { close(bell); }

  void Ring() { eventfd_write(bell, 1); }

  const int bell;  ///< ends the reader thread's rest
  std::function<void()> on_stroke;
  bool holds_questions = false;         ///< on the engine's thread, as is
  std::function<void()> held_question;  ///< the one that waits, or a message
  std::atomic<bool> stroke_told = false;
  std::mutex mutex;
  std::optional<int> answer;
};

CWriter::CWriter(WriterOptions options)
    : options_(std::move(options)),
      link_(std::make_unique<CSerialFile>()),
      desk_(std::make_shared<Desk>()) {}

CWriter::~CWriter() { CWriter::Close(); }

void CWriter::Open(bool) {
  takes_over_ = IsExchanged(options_.name);
  SetState(State::kReady);
  if (options_.mode == WriterMode::kFolder) {
    SetFolder(options_.folder);
  } else if (options_.type != kNoWriter) {
    OpenLink();
  }
}

void CWriter::OpenLink() {
  switch (options_.Device()) {
    case WriterDevice::kSerial:
      OpenSerialPort();
      break;
    case WriterDevice::kTcp:
      ListenToNetwork();
      break;
    case WriterDevice::kSession:
      host_link_ = OpenSessionLink();
      if (!host_link_) SetState(State::kFailed);
      break;
    case WriterDevice::kUsb:
      SetTrouble("this kind of writer has no USB connection");
      SetState(State::kFailed);
      break;
    case WriterDevice::kFolder:
      break;
  }
}

void CWriter::OpenSerialPort() {
  auto port = std::make_unique<CSerialFile>();
  port->Open(options_.serial);
  UseLink(std::move(port));
}

/// Takes over a link, open or not: `HasPort` opens it when it is needed.
void CWriter::UseLink(std::unique_ptr<WriterLink> link) {
  link_ = std::move(link);
  SetState(State::kConnecting);
}

void CWriter::ListenToNetwork() {
  auto link = std::make_unique<CEdSocket>();
  const Result listening =
      link->Listen(options_.listen_address, options_.listen_port, options_.known_peers);
  if (!listening) {
    SetTrouble(listening.reason());
    SetState(State::kFailed);
  }
  host_link_ = std::move(link);
}

void CWriter::Close() {
  StopReaderThread();
  link_->Close();
  host_link_ = nullptr;
  stored_file_ = nullptr;
  buffer_.clear();
  busy_ = false;
  SetState(State::kClosed);
  EndReturn();
}

// --- How it goes

CWriter::State CWriter::state() const {
  const State state = state_;
  const bool flows = state == State::kReady && options_.mode == WriterMode::kRealtime;
  return flows && !OwnTrouble().empty() ? State::kLost : state;
}

void CWriter::SetState(State state) {
  const bool was_connecting = state_.exchange(state) == State::kConnecting;
  const bool is_connected = was_connecting && state == State::kReady && OwnTrouble().empty();
  if (is_connected) WriteLog(options_.name + ": connected");
}

std::string CWriter::trouble() const {
  std::string own = OwnTrouble();
  if (own.empty() && host_link_ && !host_link_->IsConnected()) return "no station is connected";
  return own;
}

/// What is wrong with the port or else with the machine: a port that is gone explains a machine's
/// silence.
std::string CWriter::OwnTrouble() const {
  std::lock_guard lock(mutex_);
  return port_trouble_.empty() ? machine_trouble_ : port_trouble_;
}

void CWriter::SetTrouble(std::string_view trouble) { ChangeTrouble(machine_trouble_, trouble); }

void CWriter::ChangeTrouble(std::string& part, std::string_view trouble) {
  const std::string before = OwnTrouble();
  {
    std::lock_guard lock(mutex_);
    part = trouble;
  }
  const std::string now = OwnTrouble();
  if (now != before) WriteLog(options_.name + ": " + (now.empty() ? "all is well again" : now));
}

// --- Strokes

bool CWriter::GetStroke(TimedStroke& stroke) {
  std::lock_guard lock(mutex_);
  if (queue_.empty()) return false;
  stroke = queue_.front();
  queue_.pop_front();
  return true;
}

bool CWriter::HasStroke() const {
  std::lock_guard lock(mutex_);
  return !queue_.empty();
}

void CWriter::KeepFor(const std::filesystem::path& notes) {
  std::lock_guard lock(mutex_);
  kept_ = std::make_unique<WaitingStrokes>(notes);
  if (next_stroke_number_) return;
  for (const TimedStroke& stroke : queue_) kept_->Add(stroke);
}

void CWriter::StopKeeping() {
  std::lock_guard lock(mutex_);
  if (queue_.empty()) kept_ = nullptr;
}

int CWriter::LeaveKept() {
  std::lock_guard lock(mutex_);
  if (!kept_ || queue_.empty() || next_stroke_number_) return 0;
  kept_->Leave();
  kept_ = nullptr;
  return static_cast<int>(queue_.size());
}

void CWriter::ReturnKept(const std::filesystem::path& notes) {
  bool is_over = false;
  {
    std::lock_guard lock(mutex_);
    return_ = {.notes = notes, .since = Clock::Get().Steady(), .end = called_off_};
    ReturnReadIn();
    is_over = caught_up_.has_value();
  }
  if (is_over) EndReturn();
}

/// To be called with the lock held, when strokes are queued.
void CWriter::ReturnReadIn() {
  if (!return_ || !next_stroke_number_) return;
  std::int64_t next = *next_stroke_number_ - std::ssize(queue_);
  const auto is_read_in = [](const TimedStroke& stroke) { return stroke.stroke.flags & kReadIn; };
  WaitingStrokes waiting(return_->notes, true);
  for (; !queue_.empty() && is_read_in(queue_.front()) && next < return_->end; ++next) {
    queue_.front().stroke.flags &= ~kReadIn;
    waiting.Add(queue_.front());
    queue_.pop_front();
    ++return_->count;
  }
  waiting.Leave();
  if (next < return_->end) return;
  // Nobody can know whose the others are.
  const std::int64_t end = next + std::ranges::count_if(queue_, is_read_in);
  older_ += std::max<std::int64_t>(end - std::max(next, older_range_.end), 0);
  older_range_ = {next, std::max(older_range_.end, end)};
}

void CWriter::EndReturn() {
  std::optional<Return> ended;
  {
    std::lock_guard lock(mutex_);
    ended.swap(return_);
  }
  if (ended && ended->count > 0) TellOfReturnedStrokes(options_.name, ended->count, ended->notes);
}

void CWriter::SetOnStroke(std::function<void()> on_stroke) {
  desk_->on_stroke = std::move(on_stroke);
}

void CWriter::AddStroke(const StenoKeys& keys) {
  // Speech engines correct the times of earlier words later on.
  const bool is_speech = options_.type == kSpeechWriter;
  {
    std::lock_guard lock(mutex_);
    Queue(keys, is_speech ? GetLocalTimeBytes() : rising_time_.Now(), 0);
  }
  TellOfStrokes();
}

void CWriter::AddStroke(const StenoKeys& keys, const StrokeTime& time, std::int32_t milliseconds) {
  const bool is_speech = options_.type == kSpeechWriter;
  {
    std::lock_guard lock(mutex_);
    Queue(keys, is_speech ? time : rising_time_.Next(time), milliseconds);
  }
  TellOfStrokes();
}

void CWriter::AddKeptStrokes(const std::vector<StenoKeys>& strokes, std::int64_t first,
                             std::int64_t following) {
  {
    std::lock_guard lock(mutex_);
    const bool is_new_file = next_stroke_number_ && first < *next_stroke_number_;
    if (is_new_file) doubtful_ = older_range_ = before_noted_ = {};
    const bool is_live = caught_up_ && Clock::Get().Steady() - *caught_up_ <= kLiveInterval;
    following += std::ssize(strokes);
    const std::int64_t end = first + following;
    for (const StenoKeys& keys : strokes) {
      --following;
      const bool is_missed = !is_live && end - following <= held_;
      // What is missing before them was written in between, and needs its time.
      const bool follows_last = is_missed && !is_behind_gap_;
      Queue(keys, follows_last ? rising_time_.Missed(following) : rising_time_.Live(following), 0);
      if (is_missed) queue_.back().stroke.flags |= kReadIn;
    }
    next_stroke_number_ = first + std::ssize(strokes);
    ReturnReadIn();
  }
  if (!strokes.empty()) TellOfStrokes();
}

void CWriter::MarkGap() {
  std::lock_guard lock(mutex_);
  is_behind_gap_ = true;
}

void CWriter::SetCaughtUp(std::chrono::steady_clock::time_point asked) {
  {
    std::lock_guard lock(mutex_);
    caught_up_ = Clock::Get().Steady();
    const bool is_asked = asked != std::chrono::steady_clock::time_point();
    touched_at_ = is_asked ? asked : *caught_up_ - kUnnoticed;
    complete_at_ = std::max(complete_at_, asked);
  }
  EndReturn();
}

void CWriter::SetFirstLook(std::int64_t end, std::chrono::steady_clock::time_point at) {
  std::lock_guard lock(mutex_);
  const std::int64_t new_ones = return_ ? CountBehindInterrupted(at - return_->since) : 0;
  if (new_ones > 0) return_->end = std::min(return_->end, end - new_ones);
}

void CWriter::SetHeld(std::int64_t count) {
  std::lock_guard lock(mutex_);
  held_ = count;
}

void CWriter::BeginAt(std::int64_t number) {
  std::lock_guard lock(mutex_);
  next_stroke_number_ = number;
}

std::vector<WriterPlace> CWriter::places() const {
  std::lock_guard lock(mutex_);
  return places_;
}

void CWriter::SetPlaces(std::vector<WriterPlace> places) {
  {
    std::lock_guard lock(mutex_);
    places_ = std::move(places);
  }
  TellOfStrokes();
}

void CWriter::GoOnBehind(const StrokeTime& last) {
  std::lock_guard lock(mutex_);
  rising_time_.GoOnBehind(last);
}

void CWriter::SetDoubtful(std::int64_t end, std::int64_t first) {
  std::lock_guard lock(mutex_);
  doubtful_ = {first, end};
}

void CWriter::SetOlder(std::int64_t first, std::int64_t end) {
  std::lock_guard lock(mutex_);
  older_ += std::max<std::int64_t>(end - first, 0);
  older_range_ = {first, end};
}

void CWriter::SetCalledOff(std::int64_t first) {
  std::lock_guard lock(mutex_);
  called_off_ = first;
  if (return_) return_->end = std::min(return_->end, first);
}

void CWriter::SetBeforeNoted(std::int64_t first, std::int64_t end) {
  std::lock_guard lock(mutex_);
  before_noted_ = {first, end};
}

std::int64_t CWriter::older_end() const {
  std::lock_guard lock(mutex_);
  return older_range_.end;
}

std::optional<std::int64_t> CWriter::next_stroke() const {
  std::lock_guard lock(mutex_);
  if (!next_stroke_number_) return std::nullopt;
  return *next_stroke_number_ - std::ssize(queue_);
}

std::optional<std::int64_t> CWriter::FindFirstSinceLook() const {
  std::lock_guard lock(mutex_);
  if (!next_stroke_number_ || !caught_up_) return std::nullopt;
  const auto is_live = [](const TimedStroke& stroke) { return !(stroke.stroke.flags & kReadIn); };
  return *next_stroke_number_ - (queue_.end() - std::ranges::find_if(queue_, is_live));
}

/// To be called with the lock held.
bool CWriter::IsNextIn(const Range& range) const {
  if (!next_stroke_number_) return false;
  const std::int64_t next = *next_stroke_number_ - std::ssize(queue_);
  return next >= range.first && next < range.end;
}

bool CWriter::IsNextDoubtful() const {
  std::lock_guard lock(mutex_);
  return IsNextIn(doubtful_);
}

bool CWriter::IsNextOlder() const {
  std::lock_guard lock(mutex_);
  return IsNextIn(older_range_) || IsNextIn(before_noted_);
}

std::optional<std::int64_t> CWriter::CountBeforeNoted() const {
  std::lock_guard lock(mutex_);
  if (!IsNextIn(before_noted_)) return std::nullopt;
  return before_noted_.end - (*next_stroke_number_ - std::ssize(queue_));
}

std::optional<bool> CWriter::IsNextKept() const {
  std::lock_guard lock(mutex_);
  if (queue_.empty()) return std::nullopt;
  return (queue_.front().stroke.flags & kReadIn) != 0;
}

std::optional<std::chrono::steady_clock::time_point> CWriter::FindLastTouch() const {
  std::lock_guard lock(mutex_);
  return queue_.empty() && caught_up_ ? std::optional(touched_at_) : std::nullopt;
}

std::chrono::steady_clock::duration CWriter::GetUnheardTime() const {
  constexpr auto kUnknown = std::chrono::steady_clock::duration::max();
  if (state_ == State::kConnecting) return kUnknown;
  std::lock_guard lock(mutex_);
  if (!queue_.empty()) return kUnknown;
  if (!next_stroke_number_) return {};
  return caught_up_ ? Clock::Get().Steady() - *caught_up_ : kUnknown;
}

void CWriter::AwaitLast() {
  {
    std::lock_guard lock(mutex_);
    ended_ = Clock::Get().Steady();
  }
  WakeReader();
}

bool CWriter::IsLastAwaited() const {
  std::lock_guard lock(mutex_);
  return ended_.has_value();
}

bool CWriter::IsBehind() const {
  if (state() == State::kConnecting) return takes_over_ || (answers_ > 0 && OwnTrouble().empty());
  if (state() != State::kReady) return false;
  const auto now = Clock::Get().Steady();
  std::lock_guard lock(mutex_);
  const bool keeps_strokes = !places_.empty();
  if (!keeps_strokes) return ended_ && reader_.joinable() && now - *ended_ < kOnTheWay;
  return ended_ ? complete_at_ < *ended_ : !caught_up_ || now - *caught_up_ > kLiveInterval;
}

/// To be called with the lock held.
void CWriter::Queue(const StenoKeys& keys, const StrokeTime& time, std::int32_t milliseconds) {
  const std::uint8_t marks = std::exchange(is_behind_gap_, false) ? kBehindGap : 0;
  queue_.push_back({{marks, options_.layout, keys}, time, milliseconds});
  // A machine that counts its strokes has them still.
  if (kept_ && !next_stroke_number_) kept_->Add(queue_.back());
}

void CWriter::TellOfStrokes() {
  if (desk_->stroke_told.exchange(true)) return;
  Post::Get().Send([weak = std::weak_ptr(desk_)] {
    const auto desk = weak.lock();
    if (!desk) return;
    desk->stroke_told = false;
    if (const auto on_stroke = desk->on_stroke) on_stroke();
  });
}

void CWriter::ForgetStrokes() {
  std::lock_guard lock(mutex_);
  queue_.clear();
  rising_time_ = {};
}

void CWriter::AdjustQueuedTimes(const std::function<void(TimedStroke&)>& adjust) {
  std::lock_guard lock(mutex_);
  for (auto& stroke : queue_) adjust(stroke);
}

std::string CWriter::TakeReceivedText() {
  std::lock_guard lock(mutex_);
  return std::exchange(received_text_, {});
}

void CWriter::AddReceivedText(std::string_view text) {
  std::lock_guard lock(mutex_);
  received_text_ += text;
}

// --- The port

void CWriter::SuspendLink() {
  std::lock_guard lock(port_mutex_);
  suspended_ = true;
  link_->Close();
  ChangeTrouble(port_trouble_, "the link is suspended");
}

void CWriter::ResumeLink() {
  {
    std::lock_guard lock(port_mutex_);
    suspended_ = false;
  }
  WakeReader();
}

bool CWriter::HasPort() {
  std::lock_guard lock(port_mutex_);
  if (suspended_) return false;
  if (link_->IsAlive()) return true;
  const auto now = Clock::Get().Steady();
  if (now < next_attempt_) return false;
  next_attempt_ = now + kPortAttempts;
  const bool opened = link_->OpenPort();
  ChangeTrouble(port_trouble_, opened ? "" : link_->DescribeLastError());
  return opened;
}

// --- Stored notes

std::vector<StoredNotes> CWriter::stored_notes() const {
  std::lock_guard lock(mutex_);
  return stored_notes_;
}

void CWriter::SetStoredNotes(std::vector<StoredNotes> notes) {
  std::lock_guard lock(mutex_);
  stored_notes_ = std::move(notes);
}

void CWriter::SetFolder(const std::filesystem::path& folder) {
  options_.folder = folder;
  SetStoredNotes(FindStoredNotes(folder, stored_pattern_, stored_names_));
}

bool CWriter::OpenStoredFile(std::size_t index) {
  CloseNotesFile();
  const auto notes = stored_notes();
  if (index >= notes.size()) return false;
  auto file = std::make_unique<std::ifstream>(notes[index].path, std::ios::binary);
  if (!file->is_open()) return false;
  stored_file_ = std::move(file);
  return true;
}

void CWriter::ReadStoredStrokes(int first, int count) {
  if (options_.mode != WriterMode::kMemory) return;
  ReadStoredBytes(std::int64_t{first} * kPlainStrokeSize, count * kPlainStrokeSize);
  DecodeBuffer();
}

void CWriter::ReadStoredBytes(std::int64_t offset, std::size_t count) {
  buffer_.clear();
  if (!stored_file_) return;
  buffer_.resize(count);
  stored_file_->clear();
  stored_file_->seekg(offset);
  stored_file_->read(buffer_.data(), count);
  buffer_.resize(stored_file_->gcount());
  request_failed_ = stored_file_->bad();
}

void CWriter::DecodeBuffer() {
  std::size_t used = 0;
  for (; buffer_.size() - used >= kPlainStrokeSize; used += kPlainStrokeSize) {
    StenoKeys keys;
    std::copy_n(buffer_.begin() + used, kPlainStrokeSize, keys.bytes.begin());
    AddStroke(keys);
  }
  buffer_.erase(0, used);
}

void CWriter::CloseNotesFile() { stored_file_ = nullptr; }

// --- The reader thread

void CWriter::StartReaderThread() {
  StopReaderThread();
  stopping_ = false;
  reader_ = std::thread([this] { ReaderThreadProc(); });
}

void CWriter::StopReaderThread() {
  stopping_ = true;
  WakeReader();
  if (reader_.joinable()) reader_.join();
}

void CWriter::WakeReader() { desk_->Ring(); }

void CWriter::ReaderThreadProc() {
  while (!stopping_) {
    const milliseconds rest = Poll();
    Rest(rest, link_->IsAlive() ? link_->descriptor() : -1);
  }
  TakeLeave();
}

void CWriter::Rest(milliseconds longest, int descriptor) {
  if (longest <= milliseconds::zero() || stopping_) return;
  pollfd ends[] = {{desk_->bell, POLLIN, 0}, {descriptor, POLLIN, 0}};
  poll(ends, std::size(ends), static_cast<int>(longest.count()));
  eventfd_t rung;
  eventfd_read(desk_->bell, &rung);
}

milliseconds CWriter::Poll() {
  link_->ReadAvailable();
  return kPortAttempts;
}

// --- Questions

void CWriter::Ask(std::function<int()> question) {
  Tell([weak = std::weak_ptr(desk_), question = std::move(question)] {
    const int answer = question();
    const auto desk = weak.lock();
    if (!desk) return;
    {
      std::lock_guard lock(desk->mutex);
      desk->answer = answer;
    }
    desk->Ring();
  });
}

void CWriter::Tell(std::function<void()> message) {
  Post::Get().Send([weak = std::weak_ptr(desk_), message = std::move(message)] {
    auto desk = weak.lock();
    if (!desk) return;
    if (desk->holds_questions) {
      desk->held_question = message;
      return;
    }
    desk = nullptr;  // the writer may go while the user is thinking
    message();
  });
}

void CWriter::HoldQuestions(bool hold) {
  desk_->holds_questions = hold;
  if (!hold && desk_->held_question) Tell(std::exchange(desk_->held_question, nullptr));
}

std::optional<int> CWriter::TakeAnswer() {
  std::lock_guard lock(desk_->mutex);
  return std::exchange(desk_->answer, std::nullopt);
}

// --- Retirement

namespace {

/// Threads in which writers are taking leave. The program waits for them at its end.
struct Retired {
  std::mutex mutex;
  std::vector<std::thread> threads;

  ~Retired() {
    for (auto& thread : threads) thread.join();
  }
};

}  // namespace

void RetireWriter(std::unique_ptr<CWriter> writer,
                  std::function<void(const TimedStroke&)> on_late_stroke) {
  if (!writer) return;
  Post::Get();  // has to outlive the threads
  static Retired retired;
  on_late_stroke ? BeginExchange(writer->options().name) : EndExchange();
  // These belong to the engine's thread.
  writer->desk_->on_stroke = nullptr;
  writer->host_link_ = nullptr;
  if (!writer->reader_.joinable()) return;
  std::lock_guard lock(retired.mutex);
  retired.threads.emplace_back([writer = std::move(writer), on_late_stroke]() mutable {
    writer->StopReaderThread();
    for (TimedStroke stroke; on_late_stroke && writer->GetStroke(stroke);) {
      Post::Get().Send([on_late_stroke, stroke] { on_late_stroke(stroke); });
    }
    writer.reset();
  });
}

}  // namespace quorvex
