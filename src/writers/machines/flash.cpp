#include "writers/machines/flash.h"

#include <utility>

#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using namespace wire;

constexpr std::uint8_t kEndOfRecord = 0xFF;
constexpr StenoKeys kTimeFollows = Keys(0x40, 0x00, 0x00);
constexpr StenoKeys kEndOfFile = Keys(0x40, 0x10, 0x00);
/// The fifth such stroke in a row ends a file, and so does a sixth.
constexpr int kEndsOfFile = 5;
constexpr std::size_t kGreetingSize = 6;
constexpr std::size_t kLongestRest = 16;
constexpr auto kPause = 200ms;
constexpr auto kAnswerLimit = 20s;
constexpr auto kEndOfMemory = 1s;

bool IsStroke(std::string_view record) { return (ByteAt(record, 0) & 0xF8) != 0x78; }

}  // namespace

void CWriterFL::Converse() {
  if (options_.mode != WriterMode::kMemory) return FollowWriting();
  Download("Flash", [this] { return ReadMemory(); });
}

std::string CWriterFL::ReceiveRecord(Time silence) {
  if (!next_.empty()) return std::exchange(next_, {});
  while (Await(silence) && ByteAt(input(), 0) == kEndOfRecord) AwaitByte(0ms);
  if (input().empty()) return {};
  const std::string record = AwaitBytes(kPlainStrokeSize, silence);
  // One that has lost a byte brings its end early, and mustn't take the next record with it.
  const bool has_ended = ByteAt(record, kPlainStrokeSize - 1) == kEndOfRecord;
  if (record.size() < kPlainStrokeSize || has_ended) return record;
  std::string rest;
  for (auto byte = AwaitByte(silence); byte && byte != kEndOfRecord; byte = AwaitByte(silence)) {
    if (rest.size() < kLongestRest) rest += static_cast<char>(*byte);
  }
  // An end that is lost or damaged mustn't take the next record with it, either.
  const bool is_record = rest.size() == kPlainStrokeSize || rest.size() == kPlainStrokeSize + 1;
  if (is_record && IsStroke(record)) next_ = rest.substr(rest.size() - kPlainStrokeSize);
  return record;
}

void CWriterFL::Listen() {
  const std::string record = ReceiveRecord(kFrameSilence);
  if (record.size() == kPlainStrokeSize && IsStroke(record)) AddStroke(PlainKeys(record));
}

bool CWriterFL::Greet() {
  ShowProgress(0);
  Pause(kPause);
  SendSlowly("XC", kPause);
  const Deadline deadline = After(kAnswerLimit);
  std::size_t heard = 0;
  while (heard < kGreetingSize && AwaitBefore(deadline)) heard += TakeInput().size();
  return heard >= kGreetingSize;
}

bool CWriterFL::ReadMemory() {
  Pause(2s);
  DiscardInput();
  SendSlowly("XD", kPause);
  if (!Await(kAnswerLimit)) return false;
  bool is_time = false;
  for (int ends = 0;;) {
    const std::string record = ReceiveRecord(kEndOfMemory);
    if (record.size() < kPlainStrokeSize) return record.empty();
    if (!IsStroke(record)) continue;
    const StenoKeys keys = PlainKeys(record);
    if (keys != kTimeFollows && !is_time) downloaded_.Add(keys);
    is_time = keys == kTimeFollows;
    ends = keys == kEndOfFile ? ends + 1 : 0;
    if (ends == kEndsOfFile || ends == kEndsOfFile + 1) downloaded_.EndRecording();
    ShowProgress(downloaded_.strokes());
  }
}

}  // namespace quorvex
