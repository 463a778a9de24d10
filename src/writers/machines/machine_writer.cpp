#include "writers/machines/machine_writer.h"

#include <algorithm>
#include <sstream>
#include <utility>

#include "core/files/paths.h"
#include "core/log.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "string_ids/writers.h"
#include "writers/notes/stroke_file.h"
#include "writers/notes/waiting_strokes.h"
#include "writers/realtime_command.h"
#include "writers/rising_time.h"
#include "writers/writer_questions.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using std::chrono::milliseconds;

/// How often the reader thread looks whether it is still wanted.
constexpr milliseconds kLookEvery = 100ms;
/// Longer than the writer before takes to give the port free.
constexpr milliseconds kPortLimit = 3s;
constexpr milliseconds kLongestBabble = 5s;
/// No limit is shorter than this: even a simulator may need that long on a busy computer.
constexpr milliseconds kLeastPatience = 300ms;

constexpr int kMostAttempts = 10;

/// Reading more would keep the new job's text waiting for too long.
constexpr std::int64_t kMostReturned = 3000;

constexpr char kCancelled[] = "it was cancelled";

/// For strokes that follow these notes.
RisingTime TimeBehind(const std::filesystem::path& notes) {
  RisingTime time;
  StrokeFile file;
  bool is_notes = false;
  StrokeRecord last;
  if (PathExists(notes) && file.Open(notes, is_notes) && file.Read(file.Count() - 1, last)) {
    time.Next(FromStrokeRecord(last).time);
  }
  return time;
}

milliseconds NextLook(std::chrono::steady_clock::time_point deadline) {
  return std::clamp(std::chrono::ceil<milliseconds>(deadline - Clock::Get().Steady()), 0ms,
                    kLookEvery);
}

}  // namespace

void MachineWriter::Open(bool resume) {
  opened_at_ = RealtimeCommand::GivenAt();
  CWriter::Open(resume);
  resume_ = resume;
  if (state() == State::kConnecting) {
    StartReaderThread();
  } else if (state() == State::kReady && options_.mode != WriterMode::kFolder && !host_link_) {
    SetTrouble("no connection is chosen for it");
    SetState(State::kFailed);
  }
}

milliseconds MachineWriter::Poll() {
  try {
    if (!std::exchange(has_conversed_, true)) Converse();
    Pause(kIdle);
  } catch (const Stopped&) {
    progress_.reset();
  } catch (const Cancelled&) {
    progress_.reset();
    SetTrouble(kCancelled);
    SetState(State::kFailed);
  }
  return 0ms;
}

// --- Whole conversations

void MachineWriter::Converse() {
  options_.mode == WriterMode::kMemory ? SetState(State::kReady) : FollowWriting();
}

bool MachineWriter::Connect() {
  while (!WaitForLink() || !Greet()) {
    if (!OfferRetry()) return false;
  }
  SetTrouble({});
  has_lost_link_ = false;
  return true;
}

bool MachineWriter::OfferRetry() {
  if (trouble().empty()) SetTrouble(kNoAnswer);
  if (AskUser([name = options_.name, why = trouble()] { return AskToTryAgain(name, why); })) {
    return true;
  }
  SetState(State::kFailed);
  return false;
}

/// While the writer before this one still has the port, nothing reaches the machine, and it hasn't
/// left its place yet.
void MachineWriter::FollowWriting() {
  WaitForLink();
  if (!BeginRealtime()) return;
  // The program may have died in the midst of a job.
  if (!CanRepeat()) MarkGap();
  SetState(State::kReady);
  for (;;) Listen();
}

void MachineWriter::Listen() {
  SetTrouble("it sends no strokes while they are written");
  Pause(kIdle);
  DiscardInput();
}

void MachineWriter::TakeLeave() {
  is_taking_leave_ = true;
  const bool has_flowed = state() == State::kReady || state() == State::kLost;
  if (options_.mode == WriterMode::kRealtime && has_flowed) {
    FetchLast();
  } else if (place_) {
    LeavePlace(options_.name, *place_);
  }
  SayGoodbye();
  is_taking_leave_ = false;
}

void MachineWriter::LeaveOff(std::int64_t next, std::vector<StenoKeys> last_strokes) {
  LeavePlace(options_.name, {.next_stroke = next,
                             .last_strokes = std::move(last_strokes),
                             .older_end = older_end(),
                             .others = known_files_.left_files()});
}

const std::optional<WriterPlace>& MachineWriter::place() {
  if (!std::exchange(has_taken_place_, true)) {
    place_ = TakePlace(options_.name);
    if (!place_) return place_;
    if (place_->interrupted_at) GoOnBehind(*place_->interrupted_at);
    for (WriterPlace& other : place_->others) {
      other.is_of_job &= place_->is_of_job;
      known_files_.Remember(other);
    }
  }
  return place_;
}

FirstLook MachineWriter::Look(std::int64_t end, Deadline at) {
  SetFirstLook(end, at);
  const auto waited = place() ? place()->waited : std::chrono::seconds();
  return {.end = end,
          .since_command = at - opened_at_ + waited,
          .was_killed = waited.count() > 0,
          .is_of_interrupted = place() && !place()->owner.empty(),
          .at = at};
}

std::optional<std::int64_t> MachineWriter::FindPlaceHere(std::int64_t first,
                                                         const std::vector<StenoKeys>& strokes,
                                                         const KeptStrokes& read) {
  const auto known = FindPlace(*place(), first, strokes);
  if (known && place()->is_of_job) SetOlder(*known, place()->older_end);
  if (!place()->owner.empty()) not_returned_ = known;
  if (known && !place()->has_practice) is_owner_known_ = true;
  if (known && place()->called_off) SetCalledOff(*place()->called_off);
  // In another file, what was written behind the last strokes may be in theirs.
  if (place()->is_of_job && (!known || place()->is_behind_gap)) MarkGap();
  if (known) return known;
  place_->is_noted = false;
  const WriterPlace left = FindLeft(read);
  known_files_.Change(*place(), left);
  if (left.is_of_job) SetOlder(left.next_stroke, left.older_end);
  if (!place()->owner.empty()) not_returned_ = left.next_stroke;
  if (place()->called_off && place()->is_of_job) place_->called_off = left.next_stroke;
  if (left.next_stroke > 0) return left.next_stroke;
  // All of a new file was written behind the job that has ended.
  const bool is_new_job = !place()->is_of_job && !place()->goes_on;
  return is_new_job ? std::optional<std::int64_t>(0) : std::nullopt;
}

/// A lost answer would make the file a new one, whose strokes all come.
WriterPlace MachineWriter::FindLeft(const KeptStrokes& read) const {
  std::optional<WriterPlace> found;
  for (int attempt = 0; !found && attempt < kMostAttempts; ++attempt) {
    found = known_files_.FindLeft(read);
  }
  return found.value_or(WriterPlace());
}

void MachineWriter::ReturnToOwner(std::int64_t end, const KeptStrokes& read) {
  constexpr std::int64_t kAtOnce = 32;
  const std::int64_t count = end - not_returned_.value_or(end);
  if (count <= 0) return;
  WaitingStrokes waiting(place()->owner, is_owner_known_);
  RisingTime time = TimeBehind(place()->owner);
  for (int failures = 0;
       count <= kMostReturned && *not_returned_ < end && failures < kMostAttempts;) {
    const auto strokes =
        read(*not_returned_, static_cast<int>(std::min(end - *not_returned_, kAtOnce)));
    if (!strokes || strokes->empty()) ++failures;
    for (const StenoKeys& keys : strokes.value_or(std::vector<StenoKeys>())) {
      waiting.Add({{0, options_.layout, keys}, time.Missed(end - ++*not_returned_), 0});
    }
  }
  waiting.Leave();
  const std::int64_t left = end - std::exchange(*not_returned_, end);
  if (left > 0) {
    TellOfKeptStrokes(options_.name, left,
                      ", perhaps for the interrupted job\n" + PathText(place()->owner) +
                          ".\nRead what is missing from its memory.");
  } else {
    TellOfReturnedStrokes(options_.name, count, place()->owner, is_owner_known_);
  }
}

void MachineWriter::SetBeginning(std::int64_t first, const KeptStrokes& read) {
  if (read) known_files_.LookBack(first, read);
  std::vector<WriterPlace> places = known_files_.left_files();
  places.push_back({.next_stroke = first,
                    .last_strokes = known_files_.last_strokes(),
                    .older_end = older_end()});
  SetPlaces(std::move(places));
}

std::int64_t MachineWriter::ChooseStart(const FirstLook& look, std::int64_t end, int most_unasked,
                                        const KeptStrokes& read,
                                        const std::function<std::optional<std::int64_t>()>& count) {
  std::optional<std::int64_t> known;
  const auto asks_behind = [&](std::int64_t strokes) {
    return options_.ask_where_to_start && strokes > most_unasked;
  };
  if (const std::optional<WriterPlace>& before = place()) {
    const KeptRange range = FindRangeAround(*before);
    const int held = static_cast<int>(std::min<std::int64_t>(range.count, end - range.first));
    std::optional<std::vector<StenoKeys>> strokes;
    for (int attempt = 0; held > 0 && !strokes && attempt < kMostAttempts; ++attempt) {
      strokes = read(range.first, held);
    }
    known = FindPlaceHere(range.first, strokes.value_or(std::vector<StenoKeys>()), read);
    if (before->is_of_job && (known || !asks_behind(end))) return GoOnWithJob(known, end);
  }
  const Deadline last_look = After(LongestPause(known, look));
  while (IsStartDoubtful(known, look) && end == look.end && !HasPassed(last_look)) {
    Pause(kLookEvery);
    end = count().value_or(end);
  }
  std::int64_t first = FindFirstNew(known, look, end);
  if (place() && place()->called_off) {
    first = std::max(std::min(first, *place()->called_off), known.value_or(0));
  }
  ReturnToOwner(first, read);
  // The program may die while the question stands there.
  if (asks_behind(first) && look.end - first <= kMostOlder) SetBeginning(first, read);
  SetDoubtful(look.end);
  const NotedStrokes noted = known ? FindNoted(*known) : NotedStrokes();
  const int chosen =
      asks_behind(first) ? AskUser([noted] { return AskWhereToStart(noted); }) : kAfterLastStroke;
  const std::int64_t start = chosen != kAfterLastStroke
                                 ? GoWhereChosen(chosen, noted, look.end, read)
                                 : TakeOlder(first, look.end);
  ReturnToOwner(start, read);
  return start;
}

NotedStrokes MachineWriter::FindNoted(std::int64_t known) {
  if (!place() || !place()->is_noted) return {};
  const std::int64_t end = not_returned_.value_or(known);
  return {std::min(place()->noted_from, end), end};
}

std::int64_t MachineWriter::GoWhereChosen(std::int64_t chosen, const NotedStrokes& noted,
                                          std::int64_t held, const KeptStrokes& read) {
  constexpr std::int64_t kAtOnce = 32;
  SetOlder(chosen >= 0 ? chosen : noted.end, held);
  if (chosen >= 0) return chosen;
  std::int64_t next = WithoutNoted(chosen);
  BeginAt(next);
  SetBeforeNoted(next, noted.first);
  for (int failures = 0; next < noted.first && failures < kMostAttempts;) {
    const std::int64_t left = noted.first - next;
    const auto strokes = read(next, static_cast<int>(std::min(left, kAtOnce)));
    if (!strokes || strokes->empty()) {
      ++failures;
      continue;
    }
    AddKeptStrokes(*strokes, next, left - std::ssize(*strokes));
    next += std::ssize(*strokes);
  }
  if (next < noted.first) AddMissing(noted.first - next);
  // The bookmark counts on from the stroke that is taken next.
  while (HasStroke()) Pause(kLookEvery);
  return noted.end;
}

void MachineWriter::BeginAgain(std::int64_t next) {
  BeginAt(0);
  SetOlder(0, next);
}

std::int64_t MachineWriter::GoOnWithJob(std::optional<std::int64_t> known, std::int64_t end) {
  const std::int64_t first = known.value_or(0);
  const bool is_certain = known && !place()->has_practice;
  const std::int64_t unsure = is_certain ? place()->called_off.value_or(end) : first;
  if (unsure >= end && is_certain) return first;
  SetDoubtful(end, unsure);
  if (unsure <= first) return TakeOlder(first, end);
  SetOlder(unsure, end);
  return first;
}

std::optional<std::int64_t> MachineWriter::ChangeFile(
    std::int64_t next, const KeptStrokes& read,
    const std::function<std::optional<std::int64_t>(std::int64_t)>& count) {
  const std::optional<WriterPlace> left = known_files_.FindLeft(read);
  const auto end = left ? count(left->next_stroke) : std::nullopt;
  if (!end) return std::nullopt;
  const bool is_new = left->next_stroke == 0;
  const std::int64_t writable = CountWritable(known_files_.GetUnheardTime() * options_.speed);
  const bool is_of_job = !is_new && left->is_of_job;
  // A machine that held fewer strokes than were read from it was another one.
  const std::int64_t known = std::exchange(held_at_first_, {}).value_or(*end);
  const std::int64_t held = known < left->next_stroke ? *end : std::min(known, *end);
  const std::int64_t first =
      is_of_job ? left->next_stroke : std::max(held - writable, left->next_stroke);
  WriteLog(options_.name + (is_new ? ": a new file, read from stroke " + IntToString(first)
                                   : ": an earlier file, read on where it was left"));
  SetGap();
  known_files_.Change(
      {.next_stroke = next, .last_strokes = known_files_.last_strokes(), .older_end = older_end()},
      *left);
  SetOlder(first, is_of_job ? left->older_end : held);
  SetBeginning(first);
  BeginAt(first);
  // A star that only tried this machine would take back what the other one has written.
  SetDoubtful(*end);
  return first;
}

std::int64_t MachineWriter::TakeOlder(std::int64_t first, std::int64_t end) {
  if (options_.is_practice) return end - first > kMostOlder ? end : first;
  const std::int64_t start = std::max(first, end - kMostReturned);
  if (start > first) {
    MarkGap();
    TellOfKeptStrokes(options_.name, start - first,
                      ", perhaps for this job.\nRead what is missing from its memory.");
  }
  SetOlder(start, end);
  return start;
}

void MachineWriter::Download(std::string_view name, const std::function<bool()>& read,
                             const std::function<void()>& farewell) {
  if (!Connect()) return;
  std::string reason;
  try {
    ShowProgress(0);
    if (!read()) reason = trouble().empty() ? "the machine stopped answering" : trouble();
    if (has_lost_link_ && !CanRepeat()) reason = "the connection was lost";
  } catch (const Cancelled&) {
    reason = kCancelled;
  } catch (const Stopped&) {
    reason = kCancelled;
  }
  progress_.reset();
  // The machine is told even so, or it would go on sending.
  is_taking_leave_ = true;
  if (farewell) farewell();
  is_taking_leave_ = false;
  if (!IsStopping()) ListDownload(name, reason);
}

void MachineWriter::ListDownload(std::string_view name, std::string reason) {
  if (!reason.empty()) downloaded_.MarkIncomplete();
  if (reason.empty() && !downloaded_.IsWhole()) reason = "some of them were damaged";
  SetStoredNotes(downloaded_.List(name));
  SetTrouble(reason);
  if (!reason.empty()) {
    Ask([text = IntToString(downloaded_.strokes()) + " strokes came.\n" + options_.name + ": " +
                reason] { return ShowAlert(str::kDownloadBrokenOff, Buttons::kOk, text); });
  }
  SetState(State::kReady);
}

bool MachineWriter::OpenStoredFile(std::size_t index) {
  if (options_.mode != WriterMode::kMemory) return CWriter::OpenStoredFile(index);
  CloseNotesFile();
  if (index >= stored_notes().size()) return false;
  stored_file_ = std::make_unique<std::istringstream>(downloaded_.GetStrokes(index));
  return true;
}

// --- The link

bool MachineWriter::KeepLink() {
  if (had_link_ && !link_->IsAlive()) {
    has_lost_link_ = true;
    held_at_first_.reset();
    const bool flows = options_.mode == WriterMode::kRealtime && state() != State::kConnecting;
    if (flows && !CanRepeat()) IsSuspended() ? MarkGap() : SetGap();
    OnLinkLost();
  }
  return had_link_ = HasPort();
}

bool MachineWriter::WaitForLink() {
  const Deadline deadline = After(kPortLimit);
  while (!KeepLink()) {
    if (HasPassed(deadline)) return false;
    Pause(kLookEvery);
  }
  return true;
}

void MachineWriter::LookUp() {
  if (is_taking_leave_) return;
  if (IsStopping()) throw Stopped();
  if (!progress_) return;
  if (progress_->IsCancelled()) throw Cancelled();
  progress_->KeepAlive();
}

bool MachineWriter::Receive(Time limit) {
  // Strokes that are on the line when the writer is closed still count.
  const bool is_last_look = IsStopping() && !std::exchange(has_looked_last_, true);
  if (!is_last_look) LookUp();
  input_.clear();
  taken_ = 0;
  if (!KeepLink()) {
    Doze(limit);
  } else if (link_->WaitForInput(is_last_look ? 0 : static_cast<int>(limit.count()))) {
    input_ = link_->ReadAvailable();
  }
  answers_ += !input_.empty();
  return !input_.empty();
}

// --- The line

bool MachineWriter::Send(std::string_view bytes) {
  return KeepLink() && link_->WriteString(bytes) > 0;
}

void MachineWriter::SendSlowly(std::string_view bytes, Time pause) {
  for (const char byte : bytes) {
    SendByte(byte);
    Pause(pause);
  }
}

void MachineWriter::Pause(Time time) {
  const Deadline end = Clock::Get().Steady() + time / options_.speed;
  do {
    LookUp();
    Doze(NextLook(end));
  } while (!HasPassed(end));
}

MachineWriter::Deadline MachineWriter::After(Time limit) const {
  return Clock::Get().Steady() + std::max(limit / options_.speed, std::min(limit, kLeastPatience));
}

bool MachineWriter::HasPassed(Deadline deadline) { return Clock::Get().Steady() >= deadline; }

bool MachineWriter::Await(Time limit) {
  const Deadline deadline = After(limit);
  while (input().empty() && !Receive(NextLook(deadline))) {
    if (HasPassed(deadline)) return false;
  }
  return true;
}

bool MachineWriter::AwaitBefore(Deadline deadline) {
  while (input().empty()) {
    if (HasPassed(deadline)) return false;
    Receive(NextLook(deadline));
  }
  return true;
}

std::optional<std::uint8_t> MachineWriter::AwaitByte(Time limit) {
  if (input().empty() && !Await(limit)) return std::nullopt;
  return static_cast<std::uint8_t>(input_[taken_++]);
}

std::string MachineWriter::AwaitBytes(std::size_t count, Time silence) {
  std::string bytes;
  while (bytes.size() < count && Await(silence)) {
    const std::string_view more = input().substr(0, count - bytes.size());
    bytes += more;
    taken_ += more.size();
  }
  return bytes;
}

bool MachineWriter::AwaitMark(std::uint8_t mark, Time limit) {
  const Deadline deadline = After(limit);
  while (AwaitBefore(deadline)) {
    if (AwaitByte(0ms) == mark) return true;
  }
  return false;
}

std::string MachineWriter::TakeInput() {
  std::string bytes(input());
  taken_ = input_.size();
  return bytes;
}

void MachineWriter::DiscardInput() { DiscardUntilQuiet(0ms); }

void MachineWriter::DiscardUntilQuiet(Time silence) {
  const Deadline deadline = After(kLongestBabble);
  while (Await(silence) && !HasPassed(deadline)) TakeInput();
}

// --- The user

int MachineWriter::AskUser(std::function<int()> question) {
  progress_.reset();
  Ask(std::move(question));
  for (;;) {
    if (const auto answer = TakeAnswer()) return *answer;
    AwaitWakening();
  }
}

void MachineWriter::AwaitWakening() {
  LookUp();
  Doze(kLookEvery);
}

void MachineWriter::ShowProgress(std::int64_t position, std::int64_t total) {
  if (!progress_) progress_.emplace();
  progress_->Show(position, total);
}

}  // namespace quorvex
