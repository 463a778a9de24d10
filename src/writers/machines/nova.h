#pragma once

#include "writers/machines/machine_writer.h"

namespace quorvex {

/// The Nova takes its port, but neither sends strokes nor has notes that can be read.
class CWriterNV : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterNV() override { Close(); }

  bool OpenStoredFile(std::size_t) override { return false; }
};

}  // namespace quorvex
