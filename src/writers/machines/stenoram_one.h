#pragma once

#include "writers/machines/machine_writer.h"

namespace quorvex {

/// The StenoRAM I sends its memory of its own accord, in blocks. It repeats each until it is
/// acknowledged.
class CWriterS1 : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterS1() override { Close(); }

 protected:
  void Converse() override;
  bool Greet() override;
  bool CanRepeat() const override { return true; }

 private:
  bool ReadMemory();
  void Acknowledge(std::string_view identity);
  /// Passes over everything before a block's header. False when none comes.
  bool AwaitSync();
};

}  // namespace quorvex
