#pragma once

#include "writers/machines/block_writer.h"

namespace quorvex {

/// Transcriptor X, Lightspeed and Gemini TX.
class CWriterTX : public BlockWriter {
 public:
  using BlockWriter::BlockWriter;
  ~CWriterTX() override { Close(); }

 protected:
  void Converse() override;
  bool Greet() override;
  void Listen() override;
  bool CanRepeat() const override { return options_.mode == WriterMode::kMemory; }
  void TakeLeave() override { decoder_.FlushStroke(); }

 private:
  bool Synchronise();
  bool ReadMemory();
  std::optional<Block> FetchBlock(int index);
};

}  // namespace quorvex
