#include "writers/machines/stenoram_one.h"

#include "writers/machines/stenoram_records.h"
#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using namespace wire;

constexpr std::uint8_t kSync = 0xFF;
constexpr int kSyncBytes = 4;
constexpr std::string_view kStart = "\x16\x02";
constexpr std::size_t kHeaderSize = 9;
constexpr std::size_t kNumberAt = 4;  ///< two bytes, and two of a tag behind them
constexpr std::size_t kTagAt = 6;
constexpr std::uint8_t kLastBlock = 0xC2;
constexpr std::size_t kBlockSize = 255;
constexpr std::size_t kLongestBlock = 500;
constexpr int kMostFailures = 30;
constexpr auto kSilence = 2s;
constexpr auto kLongestNoise = 20s;

}  // namespace

void CWriterS1::Converse() {
  if (options_.mode != WriterMode::kMemory) return MachineWriter::Converse();
  Download("RAM", [this] { return ReadMemory(); });
}

bool CWriterS1::Greet() { return Await(1s); }

bool CWriterS1::AwaitSync() {
  const Deadline latest = After(kLongestNoise);
  for (int run = 0; !HasPassed(latest) && Await(kSilence);) {
    if (run >= kSyncBytes && ByteAt(input(), 0) != kSync) return true;
    run = AwaitByte(0ms) == kSync ? run + 1 : 0;
  }
  return false;
}

void CWriterS1::Acknowledge(std::string_view identity) {
  SendSlowly('\0' + std::string(identity.substr(kTagAt - kNumberAt)), 250ms);
}

bool CWriterS1::ReadMemory() {
  StenoRamDecoder decoder;
  std::string previous;
  for (int failures = 0; failures < kMostFailures && AwaitSync(); ++failures) {
    const std::string header = AwaitBytes(kHeaderSize, kSilence);
    if (header.size() < kHeaderSize || !header.starts_with(kStart)) continue;
    const std::string identity = header.substr(kNumberAt, 4);
    const std::string data = AwaitBytes(kLongestBlock, kFrameSilence);
    if (identity == previous) {
      // One repeat may have crossed the acknowledgement, but the next one tells that it was lost.
      if (failures > 1) Acknowledge(identity);
      continue;
    }
    if (data.size() != kBlockSize) continue;

    for (const auto& stroke : decoder.Decode(data)) downloaded_.Add(stroke.keys);
    previous = identity;
    failures = 0;
    Acknowledge(identity);
    if (ByteAt(header, kHeaderSize - 1) == kLastBlock) return true;
    ShowProgress(downloaded_.strokes());
  }
  return false;
}

}  // namespace quorvex
