#include "writers/machines/base6_cassette.h"

#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using namespace wire;

constexpr std::uint8_t kBusy = 0x80;
constexpr std::uint8_t kReady = 0x02;
constexpr char kNotReady = 'E';
constexpr std::size_t kStrokeSize = 4;
constexpr std::size_t kBlockSize = 8 * kStrokeSize;
constexpr int kMostFailures = 4;
constexpr auto kAnswerLimit = 1s;
constexpr auto kWindingLimit = 3min;  ///< the tape may have to be wound back
constexpr auto kBlockLimit = 30s;

bool IsEndOfRecording(std::uint8_t status) { return (status & 0xA0) == 0x20; }

StenoKeys SixBitKeys(std::string_view stroke) {
  unsigned keys = 0;
  for (const char byte : stroke) keys = keys << 6 | (byte & 0x3F);
  return Keys(keys >> 16, keys >> 8, keys);
}

}  // namespace

void CWriterB6::Converse() {
  if (options_.mode != WriterMode::kMemory) return MachineWriter::Converse();
  Download("Casette", [this] { return AwaitReadiness() && ReadCassette(); });
}

bool CWriterB6::Greet() {
  SendSlowly("CGIG", 1s);
  Pause(2s);
  return Await(kFrameSilence);
}

std::optional<std::uint8_t> CWriterB6::Command(char letter) {
  DiscardInput();
  SendByte(letter);
  return AwaitByte(kAnswerLimit);
}

bool CWriterB6::AwaitReadiness() {
  const Deadline deadline = After(kWindingLimit);
  for (int silences = 0; silences < kMostFailures && !HasPassed(deadline); Pause(200ms)) {
    const std::optional<std::uint8_t> status = Command('S');
    if (status == kReady) return true;
    silences = status ? 0 : silences + 1;
    if (status && !(*status & kBusy)) {
      SetTrouble("the reader has no cassette ready");
      break;
    }
  }
  return false;
}

bool CWriterB6::ReadCassette() {
  constexpr char kOtherCase = 'R' ^ 'r';
  Pause(1s);
  for (char letter = 'R';; letter ^= kOtherCase) {
    const Deadline deadline = After(kBlockLimit);
    Block block = ReadBlock(letter);
    for (int failures = 0; block == Block::kNotReady || block == Block::kDamaged;) {
      if (block == Block::kDamaged) ++failures;
      if (failures == kMostFailures || HasPassed(deadline)) return false;
      block = ReadBlock(letter);
    }
    if (block == Block::kEndOfRecording) return true;
    ShowProgress(downloaded_.strokes());
  }
}

CWriterB6::Block CWriterB6::ReadBlock(char letter) {
  const bool has_ended = IsEndOfRecording(Command('S').value_or(0));
  Command(letter);
  const std::optional<std::uint8_t> first = Command('G');
  if (has_ended) return Block::kEndOfRecording;
  if (!first) return Block::kDamaged;
  if (first == kNotReady) return Block::kNotReady;

  const std::string block = static_cast<char>(*first) + AwaitBytes(kBlockSize - 1, kAnswerLimit);
  if (block.size() % kStrokeSize != 0) return Block::kDamaged;
  for (std::size_t at = 0; at < block.size(); at += kStrokeSize) {
    downloaded_.Add(SixBitKeys(block.substr(at, kStrokeSize)));
  }
  DiscardUntilQuiet(10ms);  // a byte behind the block must not pass for the next status
  return Block::kRead;
}

}  // namespace quorvex
