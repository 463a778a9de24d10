#pragma once

#include "writers/machines/machine_writer.h"

namespace quorvex {

/// Gemini PR and Revolution: a stroke is a packet of six bytes, and only its first has the top bit.
class CWriterGM : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterGM() override { Close(); }

 protected:
  void Listen() override;

 private:
  void AddPacket(std::string_view packet);
};

}  // namespace quorvex
