#include "writers/machines/transcriptor.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

constexpr auto kPause = 40ms;
constexpr auto kStrokeSilence = 500ms;
constexpr int kMostSynchronisations = 100;

}  // namespace

void CWriterTX::Converse() {
  if (options_.mode != WriterMode::kMemory) return FollowWriting();
  DownloadBlocks("TXNotes", kPause, [this] { return ReadMemory(); });
}

void CWriterTX::Listen() {
  Await(kStrokeSilence) ? decoder_.Add(TakeInput()) : decoder_.FlushStroke();
}

bool CWriterTX::Synchronise() {
  for (int attempt = 0; attempt < kMostSynchronisations; ++attempt) {
    SendByte(kSynchronise);
    if (AwaitMark(kSynchronise, 50ms)) return true;
  }
  return false;
}

bool CWriterTX::Greet() {
  if (!Synchronise()) return false;
  DiscardInput();
  SendSlowly("*T*", kPause);
  Pause(500ms);
  return Await(kFrameSilence);
}

bool CWriterTX::ReadMemory() {
  for (int index = 0;; ++index) {
    const std::optional<Block> block = FetchBlock(index);
    if (!block) return false;
    if (block->is_damaged) downloaded_.MarkIncomplete();
    decoder_.Add(block->data);
    ShowProgress(downloaded_.strokes());
    if (!block->IsFull()) return true;
  }
}

std::optional<CWriterTX::Block> CWriterTX::FetchBlock(int index) {
  const std::uint8_t high = index / kLastBlockNumber;
  const std::uint8_t low = index % kLastBlockNumber + 1;
  const std::uint8_t request[] = {high, kAcknowledge, low};
  std::optional<Block> best;
  for (int attempt = 0; attempt < kMostAttempts && (!best || best->is_damaged); ++attempt) {
    attempt == 0 ? DiscardInput() : DiscardUntilQuiet(kPause);
    SendSlowly(std::string(std::begin(request), std::end(request)), kPause);
    if (auto block = ReceiveBlock(low, 6s)) best = std::move(block);
  }
  return best;
}

}  // namespace quorvex
