#pragma once

#include "writers/machines/byte_groups.h"
#include "writers/machines/machine_writer.h"

namespace quorvex {

/// Machines whose memory holds a stream of byte groups and is asked for in numbered blocks.
class BlockWriter : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;

 protected:
  struct Block {
    std::string data;
    bool is_doubted = false;  ///< the machine itself asks to have it read again
    bool is_damaged = false;  ///< a byte of it seems to be lost

    /// Whether the block has its full length. A shorter one ends a recording.
    bool IsFull() const { return data.size() == kFullBlock; }
  };

  static constexpr std::size_t kFullBlock = 256;
  static constexpr int kLastBlockNumber = 127;  ///< then comes 1 again
  static constexpr int kMostAttempts = 3;
  static constexpr std::uint8_t kAcknowledge = 0xC0;
  static constexpr std::uint8_t kSynchronise = 0xFF;

  /// The answer to a request. Nothing when it doesn't come, is cut or is too long.
  std::optional<Block> ReceiveBlock(std::uint8_t number, Time limit);
  /// Runs the download, ends its last stroke and takes leave of the machine.
  void DownloadBlocks(std::string_view name, Time pause, const std::function<bool()>& read);

  /// Whether no byte of the block is lost: as many stand behind it as behind others.
  bool IsSound(std::uint8_t number, const Block& block);

  std::size_t trailer_ = 2;  ///< how many bytes the machine sends behind a block
  std::string last_block_;   ///< the data of the last block that seemed damaged, behind its number
  ByteGroupDecoder decoder_{[this](const StenoKeys& keys) {
    options_.mode == WriterMode::kMemory ? downloaded_.Add(keys) : AddStroke(keys);
  }};
};

}  // namespace quorvex
