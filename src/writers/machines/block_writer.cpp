#include "writers/machines/block_writer.h"

#include <algorithm>
#include <utility>

#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using namespace wire;

constexpr std::uint8_t kReadAgain = 0x40;
constexpr std::size_t kCountedExtra = 3;  ///< by so much a block's length exceeds its data
constexpr std::size_t kLongestTrailer = 16;
constexpr auto kBlockSilence = 1s;
constexpr auto kTrailerSilence = 40ms;
constexpr int kFarewells = 5;

}  // namespace

std::optional<BlockWriter::Block> BlockWriter::ReceiveBlock(std::uint8_t number, Time limit) {
  if (!AwaitMark(kAcknowledge, limit)) return std::nullopt;
  // Some machines put a byte before the echo of the number.
  if (AwaitByte(kBlockSilence) != number) AwaitByte(kBlockSilence);
  const std::string length = AwaitBytes(2, kBlockSilence);
  if (length.size() < 2) return std::nullopt;
  const std::size_t size =
      std::max<std::size_t>(NumberAt(length, 0, 2), kCountedExtra) - kCountedExtra;
  if (size > kFullBlock) return std::nullopt;
  const std::string status = AwaitBytes(2, size == 0 ? kFrameSilence : kBlockSilence);
  Block block{AwaitBytes(size, kBlockSilence), ByteAt(status, 1) == kReadAgain};
  if (block.data.size() < size) return std::nullopt;
  block.is_damaged = !IsSound(number, block);
  return block;
}

/// A block that has lost a byte takes one of its trailer for data, or seems to be short. But what
/// comes twice is no accident.
bool BlockWriter::IsSound(std::uint8_t number, const Block& block) {
  const std::size_t trailer = AwaitBytes(kLongestTrailer, kTrailerSilence).size();
  const std::string seen = static_cast<char>(number) + block.data;
  const bool is_sound = trailer == trailer_ || std::exchange(last_block_, seen) == seen;
  if (is_sound) trailer_ = trailer;
  return is_sound;
}

void BlockWriter::DownloadBlocks(std::string_view name, Time pause,
                                 const std::function<bool()>& read) {
  Download(name, read, [&] {
    decoder_.FlushStroke();
    for (int i = 0; i < kFarewells; ++i) SendSlowly("\xC0\xFF", pause);
  });
}

}  // namespace quorvex
