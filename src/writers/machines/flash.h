#pragma once

#include "writers/machines/machine_writer.h"

namespace quorvex {

/// Flash and Stylus: a record is three bytes of keys and 0xFF, live and out of the memory.
class CWriterFL : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterFL() override { Close(); }

 protected:
  void Converse() override;
  bool Greet() override;
  void Listen() override;

 private:
  bool ReadMemory();
  /// The next record. It is shorter than three bytes when a silence cuts it.
  std::string ReceiveRecord(Time silence);

  std::string next_;  ///< a record that came together with the one before
};

}  // namespace quorvex
