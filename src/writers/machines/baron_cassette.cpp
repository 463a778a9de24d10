#include "writers/machines/baron_cassette.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

constexpr auto kPause = 50ms;
constexpr auto kBlockLimit = 5s;
constexpr int kMostSynchronisations = 10;
constexpr int kMostRereadings = 9;
/// How many empty recordings in a row are the blank rest of the tape.
constexpr int kBlankTape = 10;

}  // namespace

void CWriterBC::Converse() {
  if (options_.mode != WriterMode::kMemory) return BlockWriter::Converse();
  DownloadBlocks("CRUNotes", kPause, [this] { return ReadCassette(); });
}

/// Any answer will do: a reader that is in the midst of something else says other things.
bool CWriterBC::Greet() {
  for (int attempt = 0; attempt < kMostSynchronisations; ++attempt) {
    SendByte(kSynchronise);
    if (Await(kPause)) return true;
  }
  return false;
}

bool CWriterBC::ReadCassette() {
  DiscardUntilQuiet(kPause);
  SendSlowly("*T*", kPause);
  Pause(150ms);
  for (int index = 0, empty = 0; empty < kBlankTape; ++index) {
    const std::optional<Block> block = FetchBlock(index % kLastBlockNumber + 1);
    if (!block) return false;
    if (block->is_doubted || block->is_damaged) downloaded_.MarkIncomplete();
    decoder_.Add(block->data);
    ShowProgress(downloaded_.strokes());
    if (block->IsFull()) continue;
    decoder_.FlushStroke();
    empty = downloaded_.EndRecording() ? 0 : empty + 1;
  }
  return true;
}

/// Asks for a block until it is good, or as often as is allowed. One that can't be read is passed
/// over, since the tape goes on behind it.
std::optional<CWriterBC::Block> CWriterBC::FetchBlock(std::uint8_t number) {
  std::optional<Block> best;
  for (int failures = 0, rereadings = 0; failures < kMostAttempts; DiscardUntilQuiet(kPause)) {
    DiscardInput();
    SendSlowly(std::string{static_cast<char>(kAcknowledge), static_cast<char>(number)}, kPause);
    if (!best && Await(kBlockLimit)) best = Block{.is_doubted = true};
    const std::optional<Block> block = best ? ReceiveBlock(number, kBlockLimit) : std::nullopt;
    if (!block) {
      ++failures;
      continue;
    }
    best = block;
    const bool is_good = !block->is_doubted && !block->is_damaged;
    if (is_good || rereadings++ == kMostRereadings) break;
  }
  return best;
}

}  // namespace quorvex
