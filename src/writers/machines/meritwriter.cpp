#include "writers/machines/meritwriter.h"

#include <utility>

#include "core/prompts.h"
#include "core/text/strings.h"
#include "string_ids/writers.h"
#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using namespace wire;

constexpr std::uint8_t kStrokeMark = 0xFF;
constexpr std::string_view kEndOfMemory = "\xFF\xFF\xFF";
constexpr std::string_view kInit = "INIT\r";
constexpr int kMostAttempts = 10;
constexpr auto kPause = 100ms;
constexpr auto kDiskPause = 1s;
constexpr auto kStrokeLimit = 10s;

StenoKeys ReversedKeys(std::string_view stroke) {
  return Keys(ReverseBits(ByteAt(stroke, 0)), ReverseBits(ByteAt(stroke, 1)),
              ReverseBits(ByteAt(stroke, 2)));
}

}  // namespace

void CWriterMW::Converse() {
  if (options_.mode == WriterMode::kRealtime) return FollowWriting();
  if (options_.mode == WriterMode::kFormat) return EraseOrFormat();
  Download("MWNotes", [this] { return ReadMemory(); });
}

bool CWriterMW::Insist(std::string_view command) {
  for (int attempt = 0; attempt < kMostAttempts; ++attempt) {
    Send(command);
    if (Await(kPause)) return true;
  }
  return false;
}

bool CWriterMW::Greet() {
  if (options_.mode == WriterMode::kRealtime) {
    SendSlowly("F1\rRTON\r", 200ms);
    if (!Await(kPause)) return false;
  } else if (!Insist("F1\r")) {
    return false;
  }
  DiscardUntilQuiet(kPause);
  return true;
}

void CWriterMW::Listen() {
  if (!Await(kIdle)) return;
  if (ByteAt(input(), 0) == kStrokeMark) {
    AwaitByte(0ms);
  } else if (const auto stroke = AwaitBytes(kPlainStrokeSize, kFrameSilence);
             stroke.size() == kPlainStrokeSize) {
    AddStroke(ReversedKeys(stroke));
  }
}

bool CWriterMW::ReadMemory() {
  Insist("JOBS\r");
  DiscardUntilQuiet(kPause);
  Send("POS000\r");
  Pause(2s);
  DiscardInput();
  Send("\r\rFU\r");
  Pause(kPause);
  while (AskForStroke()) {
    const std::string stroke = AwaitBytes(kPlainStrokeSize, 1s);
    if (stroke.size() < kPlainStrokeSize) {
      downloaded_.MarkIncomplete();
      continue;
    }
    if (stroke == kEndOfMemory) {
      downloaded_.AddEndMark(ReversedKeys(stroke));
      return true;
    }
    downloaded_.Add(ReversedKeys(stroke));
    ShowProgress(downloaded_.strokes());
  }
  return false;
}

bool CWriterMW::AskForStroke() {
  for (const Deadline deadline = After(kStrokeLimit); !HasPassed(deadline);) {
    if (!Await(0ms)) Send("U");
    if (AwaitByte(50ms) == kStrokeMark) return true;
  }
  return false;
}

void CWriterMW::EraseOrFormat() {
  constexpr int kErase = 0;
  if (!Connect()) return;
  const int choice = AskUser([] { return ShowAlert(str::kEraseOrFormat, Buttons::kOwnLabels); });
  if (choice < 0) return SetState(State::kReady);
  needs_init_ = Send(choice == kErase ? "ERASE\r" : "DSKFMT\r");
  Pause(kDiskPause);
  DiscardInput();
  const bool is_done = std::exchange(needs_init_, false) && Send(kInit);
  if (!is_done) {
    AskUser(
        [name = options_.name] { return ShowAlert(str::kDiskNotPrepared, Buttons::kOk, name); });
    return SetState(State::kFailed);
  }
  Pause(kDiskPause);
  DiscardInput();
  SetState(State::kReady);
}

/// The user has stopped waiting, but the disk must not stay half prepared.
void CWriterMW::SayGoodbye() {
  if (!needs_init_) return;
  Pause(kDiskPause);
  Send(kInit);
  link_->WaitForOutput(kFrameSilence.count());
}

}  // namespace quorvex
