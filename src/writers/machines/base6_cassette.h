#pragma once

#include "writers/machines/machine_writer.h"

namespace quorvex {

/// The Base 6 cassette reader. It sends eight strokes at a time, each as four bytes of six keys.
/// The letter that asks for a block changes its case for the next one, and stays for a repeat.
class CWriterB6 : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterB6() override { Close(); }

 protected:
  void Converse() override;
  bool Greet() override;
  bool CanRepeat() const override { return true; }

 private:
  enum class Block { kRead, kNotReady, kDamaged, kEndOfRecording };

  bool AwaitReadiness();
  bool ReadCassette();
  Block ReadBlock(char letter);
  std::optional<std::uint8_t> Command(char letter);
};

}  // namespace quorvex
