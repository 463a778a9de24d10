#pragma once

#include "writers/machines/machine_writer.h"

namespace quorvex {

/// Meritwriter, Turbowriter, Stenowriter and Discwriter: commands are lines of text, and a stroke
/// is three bytes with their bits the other way round.
class CWriterMW : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterMW() override { Close(); }

 protected:
  void Converse() override;
  bool Greet() override;
  bool BeginRealtime() override { return Connect(); }
  void Listen() override;
  void SayGoodbye() override;

 private:
  /// Sends a command again and again until the machine says something.
  bool Insist(std::string_view command);
  bool ReadMemory();
  bool AskForStroke();
  void EraseOrFormat();

  bool needs_init_ = false;  ///< its disk has been emptied
};

}  // namespace quorvex
