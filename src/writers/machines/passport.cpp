#include "writers/machines/passport.h"

#include <algorithm>
#include <utility>

#include "core/log.h"
#include "core/text/strings.h"
#include "writers/machines/passport_keys.h"
#include "writers/writer_questions.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

constexpr int kStrokesAtATime = 100;
constexpr int kMostStaleFrames = 3;
constexpr std::size_t kLongestFrame = 1024;
constexpr auto kQuiet = 100ms;
constexpr auto kRequestEvery = 1s;
constexpr auto kLastRequest = 1500ms;

/// Each letter is followed by its key's depth; one that can't be read counts as down.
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

}  // namespace

/// What is written while the question stands there belongs to the job. Only a frame tells where
/// that begins, and a port that is lost takes along what nobody has read.
bool CWriterPP::BeginRealtime() {
  if (!options_.ask_where_to_start) return true;
  Ask(AskWhereToStart);
  std::string frames;
  std::optional<int> start;
  while (!(start = TakeAnswer())) {
    Await(kQuiet);
    frames += TakeInput();
  }
  if (*start != kAfterLastStroke) next_stroke_ = *start;
  for (const char character : frames) AddCharacter(character);
  return true;
}

/// A request waits for a quiet line, unless there is none for a second.
void CWriterPP::Listen() {
  const bool is_quiet = !Await(kQuiet);
  for (const char character : TakeInput()) AddCharacter(character);
  const bool is_due = HasPassed(next_request_);
  if (is_quiet ? is_behind_ || is_due : is_behind_ && is_due) RequestStrokes();
}

void CWriterPP::FetchLast() {
  const Deadline latest = After(kLastRequest);
  for (bool more = is_behind_; more && KeepLink() && !HasPassed(latest);
       more = is_behind_ || Await(kIdle)) {
    Listen();
  }
  const bool is_known = next_stroke_ && stale_frames_ < kMostStaleFrames;
  if (is_known) LeaveOff(*next_stroke_);
}

void CWriterPP::RequestStrokes() {
  if (!next_stroke_) return;
  Send("<s" + IntToString(*next_stroke_) + "/" + IntToString(kStrokesAtATime) + ">");
  oldest_repeat_ = requested_end_ - kStrokesAtATime;
  requested_end_ = *next_stroke_ + kStrokesAtATime;
  is_behind_ = false;
  next_request_ = After(kRequestEvery);
}

/// What has come of it so far is asked for again.
void CWriterPP::FollowNewFile(int first_stroke) {
  WriteLog(options_.name + ": it has begun a new file, which is read from its first stroke");
  SetGap();
  next_stroke_ = std::max(first_stroke, 0);
  requested_end_ = oldest_repeat_ = stale_frames_ = 0;
  is_behind_ = true;
  next_request_ = {};
}

/// A frame that is cut off by the next one is asked for again like one that never came.
void CWriterPP::AddCharacter(char character) {
  const auto code = static_cast<std::uint8_t>(character);
  if (character == '<') {
    frame_ = "<";
  } else if (character == '>' && !frame_.empty()) {
    AddFrame(std::exchange(frame_, {}).substr(1));
  } else if (code >= 0x20 && code <= 0x7F && !frame_.empty() && frame_.size() < kLongestFrame) {
    frame_ += character;
  }
}

void CWriterPP::AddFrame(std::string_view frame) {
  const std::vector<std::string> fields = SplitString(frame, '/');
  const bool has_number =
      !fields[0].empty() && fields[0].find_first_not_of("0123456789") == std::string::npos;
  if (!has_number || fields.size() < 2) return;
  const int number = StringToInt(fields[0]);
  if (!next_stroke_) next_stroke_ = GoOnBefore(number);
  if (number > *next_stroke_) is_behind_ = true;
  // No request explains such a number: the machine has begun a new file.
  const bool is_stale = number < oldest_repeat_;
  stale_frames_ = is_stale ? stale_frames_ + 1 : 0;
  if (stale_frames_ == kMostStaleFrames && number <= kMostStaleFrames) {
    return FollowNewFile(number - kMostStaleFrames + 1);
  }
  SetTrouble(stale_frames_ < kMostStaleFrames ? ""
                                              : "it counts its strokes anew: connect it again");
  if (number != *next_stroke_) return;
  AddStroke(FieldKeys(fields[1], options_));
  if (++*next_stroke_ == requested_end_) is_behind_ = true;
  next_request_ = After(kRequestEvery);
}

}  // namespace quorvex
