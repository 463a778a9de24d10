#include "writers/machines/passport.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "core/log.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "writers/machines/passport_keys.h"
#include "writers/writer_questions.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

constexpr int kStrokesAtATime = 100;
constexpr char kNotYet[] = "not connected yet";
constexpr int kMostStaleFrames = 3;
constexpr int kFramesOfNewFile = 8;
constexpr int kMostRequests = 4;
constexpr int kMostSilences = 3;
constexpr int kMostShift = 8;
constexpr auto kSoonest = 200ms;  ///< in which a hand can write after the command
constexpr auto kPatience = 5s;
constexpr auto kCableChange = 2s;  ///< in less, no other machine gets the cable
constexpr std::size_t kLongestFrame = 1024;
constexpr auto kQuiet = 100ms;
constexpr auto kRequestEvery = 1s;
constexpr auto kLastRequest = 1500ms;

/// The keys of a frame. Each letter is followed by the depth of its key; a key whose depth can't be
/// read counts as down.
StenoKeys FieldKeys(std::string_view field, const WriterOptions& options) {
  constexpr std::string_view kDepths = "0123456789abcdef";
  StenoKeys keys;
  for (std::size_t key = 0; key < kPassportLetters.size(); ++key) {
    const std::size_t letter = field.find(kPassportLetters[key]);
    if (letter == field.npos || letter + 1 == field.size()) continue;
    if (kDepths.find(field[letter + 1]) >= kPassportKeyDown) PressPassportKey(key, options, keys);
  }
  return keys;
}

/// The number of the first whole frame.
std::optional<std::int64_t> ReadFirstNumber(const std::string& frames) {
  const std::size_t begin = frames.find('<');
  if (begin == frames.npos || frames.find('>', begin) == frames.npos) return std::nullopt;
  return StringToInt(frames.substr(begin + 1, frames.find('/', begin) - begin - 1));
}

std::string RequestFor(std::int64_t first, int count) {
  return "<s" + IntToString(first) + "/" + IntToString(count) + ">";
}

}  // namespace

/// What is written while the question stands there belongs to the job. Only a frame tells where
/// that begins, and a port that is lost takes along what nobody has read.
bool CWriterPP::BeginRealtime() {
  // The machine has strokes, or may have some, and its first answer shows how slow the line is.
  if (!place() || place()->next_stroke > 0) patience_ = kRequestEvery;
  if (place() && place()->is_of_job) {
    FindPlaceOfJob();
    return true;
  }
  LookAtLink();
  if (place() && !look_) SetTrouble(kNotYet);
  if (next_stroke_) ReturnToOwner(*next_stroke_, Reader());
  if (!options_.ask_where_to_start) return true;
  const NotedStrokes noted = place() ? FindNoted(place()->next_stroke) : NotedStrokes();
  Ask([noted] { return AskWhereToStart(noted); });
  std::string frames;
  std::optional<int> start;
  while (!(start = TakeAnswer())) {
    Await(kQuiet);
    frames += TakeInput();
    const auto first = next_stroke_ || next_stroke() ? std::nullopt : ReadFirstNumber(frames);
    if (!first) continue;
    BeginAt(*first);  // the program may die before the answer
    SetBeginning(*first);
  }
  if (*start != kAfterLastStroke) {
    const auto first_new = next_stroke_ ? next_stroke_ : next_stroke();
    next_stroke_ = *start < 0 ? noted.end : *start;  // what is written now follows that
    const std::int64_t held = std::max(first_new ? *first_new : CountHeld(0), older_end());
    next_stroke_ = GoWhereChosen(*start, noted, held, Reader());
    SetBeginning(*next_stroke_, Reader());
  }
  for (const char character : frames) AddCharacter(character);
  return true;
}

/// Looks for the last strokes of a job that goes on. What was written behind them comes once the
/// machine counts as connected.
void CWriterPP::FindPlaceOfJob() {
  const WriterPlace& before = *place();
  next_stroke_ = before.next_stroke;
  const bool is_marked = !before.last_strokes.empty();
  const KeptRange range = FindRangeAround(before);
  std::vector<StenoKeys> strokes;
  // Where an answer ends before the place, its rest may be late. Strokes would come twice then.
  const auto reaches_place = [&] {
    return range.first + std::ssize(strokes) >= before.next_stroke && !strokes.empty();
  };
  for (int attempt = 0; is_marked && !reaches_place() && attempt < kMostRequests; ++attempt) {
    const std::vector<StenoKeys> answer = Repeat(range.first, range.count);
    if (answer.size() > strokes.size()) strokes = answer;
  }
  // Its first answer will show whether it's that machine at all.
  if (strokes.empty()) {
    repeated_end_ = newest_ = 0;
    is_behind_silence_ = is_marked;
    known_files_.Add(before.last_strokes);
    SetOlder(*next_stroke_, before.older_end);
    SetBeginning(*next_stroke_);
    return BeginAt(*next_stroke_);
  }
  const Deadline answered = Clock::Get().Steady();
  // Behind a short answer there are no more.
  if (std::ssize(strokes) < range.count) SetHeld(range.first + std::ssize(strokes));
  next_stroke_ = FindPlaceHere(range.first, strokes, Reader());
  if (!next_stroke_ && options_.ask_where_to_start) {
    const std::int64_t held = CountHeld(0);
    const int start = AskUser([] { return AskWhereToStart(); });
    next_stroke_ = start == kAfterLastStroke ? held : start;
    SetOlder(*next_stroke_, held);
  } else if (!next_stroke_ || before.has_practice || before.called_off) {
    first_live_ = CountHeld(next_stroke_.value_or(0));
    next_stroke_ = GoOnWithJob(next_stroke_, first_live_);
  }
  waiting_.clear();
  SetBeginning(*next_stroke_, Reader());
  look_ = Look(0, answered);
  BeginAt(*next_stroke_);
}

/// What comes back may be another machine, which may hold strokes already.
void CWriterPP::OnLinkLost() {
  frame_.clear();
  is_behind_silence_ = true;
  newest_ = 0;
  has_asked_ = is_answered_ = is_heard_ = is_silent_ = false;
  may_have_kept_ = true;
  heard_from_.reset();
  if (silence_end_ != Deadline()) known_files_.MarkHeard();
  silence_end_ = late_end_ = {};
  // Nobody has heard what was written until the link is back.
  if (!next_stroke_) look_.reset();
}

/// Whether the machine, which was left at stroke `next`, answers, or writes. One that holds nothing
/// can only do that.
bool CWriterPP::IsOnCable(std::int64_t next) {
  if (next == 0) return true;
  const bool was_silent = std::exchange(is_silent_, true);
  const auto has_last = is_heard_ ? std::optional(false) : HoldsAlready(next - 1, 0);
  if (!has_last && !is_heard_) return false;
  is_silent_ = false;
  // The only stroke of a machine that has said nothing before is being written.
  const bool is_first = was_silent && has_last == false && !heard_from_;
  if (is_first && HoldsAlready(1, 0) == false) heard_from_ = 0;
  return true;
}

void CWriterPP::LookAtLink() {
  if (look_ || !KeepLink()) return;
  const bool is_known = next_stroke_.has_value();
  if (!is_known && !IsOnCable(place() ? place()->next_stroke : 0)) return;
  look_ = Look(0, After(0ms));
  if (is_known) return;
  if (place()) return FetchNew();
  if (HoldsAlready(0, 0).value_or(false) && HoldsAlready(1, 0).value_or(false)) {
    AwaitHurried();
    if (!next_stroke_) FindEnd(0);
  }
  next_stroke_ ? SetBeginning(*next_stroke_, Reader()) : SetBeginning(0);
}

/// Where the session begins when another machine than that of the place has the cable.
std::optional<std::int64_t> CWriterPP::FindPlaceOfOther() {
  const int count = static_cast<int>(place()->last_strokes.size());
  const std::int64_t next = place()->next_stroke;
  const std::int64_t first = next - count;
  std::vector<StenoKeys> strokes;
  // A machine that has the last one has them all, and an answer was lost or is late. Without it,
  // the end of the job before would seem to be new.
  for (int attempt = 0; count > 0 && attempt < kMostRequests; ++attempt) {
    strokes = Repeat(first, count);
    if (std::ssize(strokes) >= count || HoldsAlready(next - 1, 0) == false) break;
  }
  const auto known = FindPlaceHere(first, strokes, Reader());
  if (known > 0 || count == 0) return known;
  const std::int64_t held = CountHeld(0);
  // It may only be silent until somebody writes.
  if (held == 0) {
    if (not_returned_) not_returned_ = next;
    return std::nullopt;
  }
  const auto since_command = look_->since_command + (Clock::Get().Steady() - look_->at);
  return std::max<std::int64_t>(held - CountWritable(since_command), 0);
}

/// Fetches what was written since the command, but before the port was open. More than a hand can
/// have written since then is older, unless it goes on.
void CWriterPP::FetchNew() {
  next_stroke_ = place()->next_stroke;
  const std::int64_t first = FindPlaceOfOther().value_or(*next_stroke_);
  const std::int64_t limit =
      first + (CanHaveWritten(*look_) ? CountWritable(look_->since_command) : 0);
  next_stroke_ = first;
  first_live_ = limit;
  if (place()->called_off) {
    look_->end = first_live_ = CountHeld(first);
    next_stroke_ = TakeOlder(std::clamp(*place()->called_off, first, first_live_), first_live_);
  } else if (limit == first ? HoldsNext() : Holds(limit)) {
    // Whatever goes beyond the request has been written since.
    look_->end = limit + 1;
    waiting_.erase(waiting_.begin(), waiting_.upper_bound(limit));
    next_stroke_.reset();
    if (!waiting_.empty()) next_stroke_ = FindFirst(waiting_.begin()->first);
    AwaitHurried();
    if (!next_stroke_) FindEnd(limit);
  } else if (limit > first) {
    look_->end = CountHeldAtFirst(CountHeld(first));
    next_stroke_ = TakeOlder(first, look_->end);
  }
  stale_frames_ = 0;
  next_stroke_ ? SetBeginning(*next_stroke_, Reader()) : SetBeginning(0);
  SetTrouble({});
}

/// Lets the session begin behind all strokes of a machine that holds number `known`. If it doesn't
/// say where that is, the first frame does.
void CWriterPP::FindEnd(std::int64_t known) {
  next_stroke_ = known;
  std::int64_t end = CountHeld(known + 1);
  const bool is_certain = HoldsAlready(end, end - 1) == false;
  while (waiting_.contains(end - 1)) --end;  // written meanwhile
  waiting_.erase(waiting_.begin(), waiting_.lower_bound(end));
  next_stroke_.reset();
  if (is_certain || !waiting_.empty()) next_stroke_ = FindFirst(end);
}

/// Takes frames until all of an answer is there, or the machine is silent for longer than it needs
/// over this line.
void CWriterPP::AwaitAnswer(const std::function<bool()>& is_whole) {
  const Deadline latest = After(kRequestEvery + patience_);
  while (!is_whole() && !HasPassed(latest) && Await(patience_)) TakeFrames();
}

/// Whether the machine holds this stroke, which lies behind those that are expected next.
bool CWriterPP::Holds(std::int64_t stroke) {
  Send(RequestFor(stroke, 1));
  AwaitAnswer([&] { return waiting_.contains(stroke); });
  // Behind the first one it is no answer, but being written now.
  return waiting_.contains(stroke) && !waiting_.contains(*next_stroke_);
}

/// Whether the machine holds a stroke. One that is only being written now comes behind the answer
/// to the second request, for a stroke that the machine must have. Nothing without that answer.
///
/// Nobody knows of any stroke that a new machine must have. It's asked for its first one twice, and
/// that is being written now if it comes once.
std::optional<bool> CWriterPP::HoldsAlready(std::int64_t stroke, std::int64_t known) {
  BeginRepeating(stroke, 1);
  last_repeated_ = known;
  Send(RequestFor(stroke, 1) + RequestFor(known, 1));
  AwaitAnswer([this] { return !is_repeating_; });
  const bool has_answered = !std::exchange(is_repeating_, false);
  if (stroke == known && !has_answered && !repeated_.empty()) {
    waiting_.merge(repeated_);
    next_stroke_ = first_live_ = stroke;
    return false;
  }
  if (repeated_.contains(stroke)) return true;
  return has_answered ? std::optional(false) : std::nullopt;
}

/// Whether the machine holds the very next stroke. Over a slow line, one that is being written now
/// may come before the answer, which has it once more.
bool CWriterPP::HoldsNext() {
  const std::int64_t next = *next_stroke_;
  return !waiting_.contains(next) &&
         HoldsAlready(next, std::max<std::int64_t>(next - 1, 0)).value_or(false) &&
         !waiting_.contains(next);
}

/// A request waits for a quiet line, unless there is none for a second.
void CWriterPP::Listen() {
  LookAtLink();
  const bool is_quiet = !Await(kQuiet);
  TakeFrames();
  FollowFile();
  if (!is_quiet) SetTrouble(stale_frames_ < kMostStaleFrames ? "" : "it counts its strokes anew");
  if (next_stroke_ && !has_begun_) {
    ReturnToOwner(*next_stroke_, Reader());
    BeginAt(*next_stroke_);
  }
  if (next_stroke_) QueueStrokes();
  if (IsLastAwaited()) AskForLast();
  const bool is_answered = has_asked_ && HasPassed(answer_end_);
  if (is_quiet && is_answered && !is_behind_ && !is_behind_silence_) may_have_kept_ = false;
  const bool has_all =
      (is_heard_ || !has_begun_) && !may_have_kept_ && !is_behind_ && waiting_.empty();
  if (is_quiet && has_all && KeepLink()) {
    SetCaughtUp();
    SetHeld(std::numeric_limits<std::int64_t>::max());  // until it answers after another silence
  }
  const bool is_due = HasPassed(next_request_);
  if (is_quiet ? is_behind_ || is_due : is_behind_ && is_due) RequestStrokes();
}

void CWriterPP::FetchLast() {
  const Deadline latest = After(kLastRequest);
  if (!IsLastAwaited()) AskForLast();
  for (bool more = is_behind_; more && KeepLink() && !HasPassed(latest);
       more = is_behind_ || Await(kIdle)) {
    Listen();
  }
  if (next_stroke_) QueueStrokes();
  while (!waiting_.empty()) GoOnWithoutMissing();
  const bool is_known = next_stroke_ && stale_frames_ < kMostStaleFrames;
  if (is_known) LeaveOff(*next_stroke_, known_files_.last_strokes());
}

/// The machine passes over in silence what it doesn't have, so a pause looks like a plug that is
/// out at its end. The last stroke, which it repeats behind the new ones, shows that it hears.
void CWriterPP::RequestStrokes() {
  if (!next_stroke_) return;
  if (requests_ >= kMostRequests && HasPassed(patience_end_)) GoOnWithoutMissing();
  const bool needs_last = has_begun_ && !is_behind_;
  const std::string last = needs_last ? RequestFor(*next_stroke_ - 1, 1) : "";
  const bool sent = Send(RequestFor(*next_stroke_, kStrokesAtATime) + last);
  silences_ = is_heard_ || !needs_last ? 0 : silences_ + 1;
  if (silences_ >= kMostSilences) SetTrouble(kNoAnswer);
  is_silent_ |= silences_ > 0;
  if (needs_last) is_heard_ = false;
  if (sent) has_asked_ = true;
  is_answered_ = false;
  answer_end_ = After(patience_);
  if (!first_answer_end_) first_answer_end_ = After(kRequestEvery);
  if (sent && !waiting_.empty() && requests_++ == 0) patience_end_ = After(kPatience);
  oldest_repeat_ = requested_end_ - kStrokesAtATime - 1;
  requested_end_ = *next_stroke_ + kStrokesAtATime;
  is_behind_ = false;
  next_request_ = After(kRequestEvery);
}

/// When the writer is to be closed, frames may still be on their way. The answer to a request comes
/// behind them. One to an earlier request may be late, so the machine is asked for its last stroke
/// twice. Before the first one there is only its silence to go by.
void CWriterPP::AskForLast() {
  constexpr int kTwice = 2;
  const Deadline asked = Clock::Get().Steady();
  const std::int64_t next = next_stroke_.value_or(0);
  echoes_ = 0;
  if (next_stroke_) {
    if (has_begun_) echo_ = next - 1;
    const std::string last = has_begun_ ? RequestFor(next - 1, 1) : "";
    if (!Send(RequestFor(next, kStrokesAtATime) + last + last)) return;
  }
  AwaitAnswer([this] { return echoes_ == kTwice; });
  echo_.reset();
  if (next_stroke_) QueueStrokes();
  const bool has_answered = !has_begun_ || echoes_ == kTwice;
  const bool may_have_more = next_stroke_.value_or(0) - next >= kStrokesAtATime;
  if (has_answered && waiting_.empty() && !may_have_more) SetCaughtUp(asked);
}

/// Gives up the missing strokes. The machine keeps only so many, and these are no longer among
/// them.
void CWriterPP::GoOnWithoutMissing() {
  const std::int64_t next = waiting_.begin()->first;
  // Before the first stroke only the count of the machine differs from the expected one.
  if (has_begun_) AddMissing(next - *next_stroke_);
  WriteLog(options_.name + ": it has no strokes from " + IntToString(*next_stroke_) + " to " +
           IntToString(next - 1) + " any more");
  next_stroke_ = next;
  known_files_.ForgetLast();
  QueueStrokes();
}

/// Queues the waiting strokes that follow each other without a gap.
void CWriterPP::QueueStrokes() {
  const std::int64_t first = *next_stroke_;
  // An answer from before that was known may have come late.
  waiting_.erase(waiting_.begin(), waiting_.lower_bound(first));
  std::vector<StenoKeys> strokes;
  for (auto at = waiting_.begin(); at != waiting_.end() && at->first == *next_stroke_;
       at = waiting_.erase(at), ++*next_stroke_) {
    strokes.push_back(at->second);
  }
  if (strokes.empty()) return;
  AddKeptStrokes(strokes, first, std::ssize(waiting_));
  known_files_.Add(strokes);
  known_files_.MarkHeard();
  heard_from_.reset();
  has_begun_ = true;
  requests_ = 0;
  if (first < requested_end_ && *next_stroke_ >= requested_end_) is_behind_ = true;
  next_request_ = After(kRequestEvery);
}

/// Whether the machine has begun a new file: no request explains so many earlier numbers.
bool CWriterPP::HasNewFile() const {
  const bool has_just_begun = stale_frames_ >= kMostStaleFrames && newest_ <= stale_frames_;
  return has_just_begun || stale_frames_ >= kFramesOfNewFile;
}

/// Looks whose strokes have come behind a silence. Their numbers don't tell, and the machine may
/// have sent them because it was asked for the next ones of another.
void CWriterPP::FollowFile() {
  const bool is_new = HasNewFile();
  if (!next_stroke_ || !KeepLink()) return;
  if (!is_new && !is_behind_silence_) return;
  const bool may_be_empty = !is_new && newest_ == 0;
  if (may_be_empty && !IsOnCable(*next_stroke_)) return;
  is_behind_silence_ = false;
  const auto read = [this](std::int64_t first, int count) { return ReadKept(first, count); };
  const std::optional<bool> is_same =
      is_new ? std::optional(false) : known_files_.IsSame(*next_stroke_, read);
  // An answer may have been lost. Numbers that were there before need one.
  if (!is_same) is_behind_silence_ = newest_ < *next_stroke_;
  if (may_have_kept_ && !is_behind_silence_) is_behind_ = true;
  if (is_same != false) return;
  if (is_new && newest_ < stale_frames_) heard_from_ = 0;
  held_at_first_ = std::exchange(heard_from_, {});
  if (held_at_first_ == 1 && Repeat(0, 1).empty()) held_at_first_ = 0;  // some count from 1
  next_stroke_ = ChangeFile(*next_stroke_, Reader(), [this](std::int64_t at_least) {
    return std::optional(CountHeld(at_least));
  });
  waiting_.clear();
  requested_end_ = oldest_repeat_ = stale_frames_ = requests_ = 0;
  has_begun_ = false;
  is_behind_ = true;
  next_request_ = {};
}

KeptStrokes CWriterPP::Reader() {
  return [this](std::int64_t first, int count) { return std::optional(Repeat(first, count)); };
}

/// Keeps the frames with these numbers apart from what is written now.
void CWriterPP::BeginRepeating(std::int64_t first, int count) {
  repeated_.clear();
  repeated_first_ = first;
  repeated_end_ = first + count;
  last_repeated_.reset();
  is_repeating_ = true;
  asked_at_ = Clock::Get().Steady();
  late_end_ = After(kPatience);
}

/// Asks for these strokes again, and returns those that come, from the first one on.
std::vector<StenoKeys> CWriterPP::Repeat(std::int64_t first, int count) {
  BeginRepeating(first, count);
  Send(RequestFor(first, count));
  AwaitAnswer([&] { return std::ssize(repeated_) >= count; });
  is_repeating_ = false;
  std::vector<StenoKeys> strokes;
  for (const auto& [number, keys] : repeated_) {
    if (number == first + std::ssize(strokes)) strokes.push_back(keys);
  }
  return strokes;
}

/// The machine passes over in silence what it doesn't have. Then a stroke that it must have tells
/// whether it answers at all, and whether the first answer was only late: it would come before.
std::optional<std::vector<StenoKeys>> CWriterPP::ReadKept(std::int64_t first, int count) {
  std::vector<StenoKeys> strokes = Repeat(first, count);
  if (!strokes.empty()) return strokes;
  const bool lacks_them = newest_ < first && !Repeat(newest_, 1).empty() && newest_ < first;
  return lacks_them ? std::optional(strokes) : std::nullopt;
}

/// Notes a frame that nobody has asked for. Stroke 0 often is, and its answer may be late.
void CWriterPP::NoteFirst(std::int64_t number) {
  if (number > 0) heard_from_ = std::min(heard_from_.value_or(number), number);
}

/// How many of its `held` strokes the machine had before it was heard.
std::int64_t CWriterPP::CountHeldAtFirst(std::int64_t held) {
  held = std::min(held, std::exchange(heard_from_, {}).value_or(held));
  while (waiting_.contains(held - 1)) --held;
  return held;
}

std::int64_t CWriterPP::CountHeld(std::int64_t at_least) {
  std::int64_t held = std::max(at_least, newest_ + 1);
  const auto holds = [&](std::int64_t stroke) {
    if (held == 0) return HoldsAlready(0, 0).value_or(false) || newest_ >= stroke;
    std::optional<bool> answer;
    for (int attempt = 0; !answer && attempt < kMostRequests; ++attempt) {
      answer = HoldsAlready(stroke, held - 1);
    }
    return answer.value_or(false) || newest_ >= stroke;  // a late answer
  };
  std::int64_t step = 1;
  for (; holds(held + step - 1); step *= 2) held += step;
  // The end lies behind `held`, and before the stroke that was asked for last.
  for (step /= 2; step > 0; step /= 2) {
    if (holds(held + step - 1)) held += step;
  }
  return held;
}

void CWriterPP::TakeFrames() {
  for (const char character : TakeInput()) AddCharacter(character);
}

/// Adds a character to the frame that is coming in. A frame that is cut off by the next one is
/// asked for again like one that never came.
void CWriterPP::AddCharacter(char character) {
  const auto code = static_cast<std::uint8_t>(character);
  if (character == '<') {
    frame_ = "<";
  } else if (character == '>') {
    frame_.empty() ? void(begins_cut_ = true) : AddFrame(std::exchange(frame_, {}).substr(1));
  } else if (code >= 0x20 && code <= 0x7F && !frame_.empty() && frame_.size() < kLongestFrame) {
    frame_ += character;
  }
}

/// Whether new strokes may stand before the first frame. They can only if the port was opened some
/// time after the command, and only for a moment.
bool CWriterPP::WasLinkLate() {
  if (!look_ || look_->since_command < kSoonest) return false;
  const auto known = place() ? std::optional(place()->next_stroke) : std::nullopt;
  return !HasPassed(look_->at + LongestPause(known, *look_));
}

/// Whoever has written before the port was open goes on, and the next frame shows it.
void CWriterPP::AwaitHurried() {
  while (!next_stroke_ && WasLinkLate()) {
    Await(kQuiet);
    TakeFrames();
  }
}

/// The session's first stroke, when `number` is the first that was heard. The port was open when
/// that was written, perhaps since the midst of the frame before it.
std::int64_t CWriterPP::FindFirst(std::int64_t number) {
  const std::int64_t heard = std::max<std::int64_t>(number - begins_cut_, 0);
  first_live_ = heard;
  if (!look_ || look_->since_command < kSoonest) return heard;
  look_->end = number;
  const auto known = place() ? std::optional(place()->next_stroke) : std::nullopt;
  const std::int64_t first = std::min(FindFirstNew(known, *look_, number + WasLinkLate()), heard);
  return TakeOlder(first, heard);
}

void CWriterPP::AddFrame(std::string_view frame) {
  const std::vector<std::string> fields = SplitString(frame, '/');
  const bool has_number =
      !fields[0].empty() && fields[0].find_first_not_of("0123456789") == std::string::npos;
  if (!has_number || fields.size() < 2) return;
  const int number = StringToInt(fields[0]);
  if (number == echo_) {
    is_heard_ = true;
    ++echoes_;
    return;
  }
  const bool is_last = number == last_repeated_;
  const bool is_repeated = is_last || (number >= repeated_first_ && number < repeated_end_);
  if (is_repeated && is_repeating_) {
    // A stroke that the machine may lack may just as well be written now.
    const bool is_asked_twice = last_repeated_ == repeated_first_;
    const bool is_first_copy = repeated_.empty();
    if (last_repeated_ ? is_last && !(is_asked_twice && is_first_copy) : is_first_copy) {
      const auto needed = std::chrono::ceil<Time>(Clock::Get().Steady() - asked_at_);
      patience_ = std::clamp<Time>(2 * needed, kFrameSilence, kRequestEvery);
    }
    const auto [stroke, is_first] = repeated_.emplace(number, FieldKeys(fields[1], options_));
    // What comes twice has also been written just now, unless it was asked for twice.
    if (!is_first && !is_asked_twice && next_stroke_ && number >= *next_stroke_) {
      waiting_.insert(*stroke);
    }
    if (is_last && !(is_asked_twice && is_first)) is_repeating_ = false;
    return;  // it tells nothing of later strokes
  }
  const bool was_heard = std::exchange(is_heard_, true);
  if (HasPassed(silence_end_)) is_behind_silence_ = true;
  silence_end_ = After(kCableChange);
  newest_ = number;
  const bool is_late_answer = is_repeated && !HasPassed(late_end_);
  if (!next_stroke_ && place() && !look_) {  // others may stand before it
    if (!is_late_answer) NoteFirst(number);
    waiting_.emplace(number, FieldKeys(fields[1], options_));
    return;
  }
  if (!next_stroke_) next_stroke_ = FindFirst(number);
  const std::int64_t early = has_begun_ ? 0 : *next_stroke_ - number;
  // After a power failure the notes may count some more strokes than the machine. Where it's known
  // what stands before the next one, that tells more than numbers.
  const bool has_marks = place() && !place()->last_strokes.empty();
  const int most_shift = has_marks || !known_files_.last_strokes().empty() ? 0 : kMostShift;
  if (early > 0 && early <= most_shift && !is_late_answer) next_stroke_ = number;
  const bool is_stale = !is_late_answer && (number < oldest_repeat_ || early > most_shift);
  if (!is_late_answer) stale_frames_ = is_stale ? stale_frames_ + 1 : 0;
  if (is_stale) NoteFirst(number);
  if (number == requested_end_ - kStrokesAtATime - 1) is_answered_ = true;
  if (number < *next_stroke_) return;
  // An answer begins with the next one. Any other frame is being written now, and so are those
  // behind it and behind a whole answer, however late the computer takes them from the line.
  const bool is_asked = has_asked_ && !is_answered_ && (was_heard || number == *next_stroke_);
  if (!is_asked && !is_late_answer && waiting_.empty()) SetHeld(number);
  const bool is_first_answer = first_answer_end_ && !HasPassed(*first_answer_end_);
  const bool may_be_older = place() && (!place()->is_of_job || place()->has_practice);
  if (is_first_answer && may_be_older && number < first_live_) SetDoubtful(number + 1);
  if (number > *next_stroke_) is_behind_ = true;
  waiting_.emplace(number, FieldKeys(fields[1], options_));
}

}  // namespace quorvex
