#pragma once

#include "writers/machines/block_writer.h"

namespace quorvex {

/// The Baron cassette reader. Each recording on a cassette becomes a file.
class CWriterBC : public BlockWriter {
 public:
  using BlockWriter::BlockWriter;
  ~CWriterBC() override { Close(); }

 protected:
  void Converse() override;
  bool Greet() override;
  bool CanRepeat() const override { return true; }

 private:
  bool ReadCassette();
  /// Nothing when the reader is silent.
  std::optional<Block> FetchBlock(std::uint8_t number);
};

}  // namespace quorvex
