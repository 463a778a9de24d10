#pragma once

#include <set>

#include "writers/machines/machine_writer.h"

namespace quorvex {

/// The Treal, which the computer takes for a typewriter keyboard. Its keys are kept from the
/// windows; a stroke ends when all of them are up again.
class CWriterTR : public MachineWriter {
 public:
  using MachineWriter::MachineWriter;
  ~CWriterTR() override { Close(); }

 protected:
  void OpenLink() override;
  bool BeginRealtime() override { return Connect(); }
  void Listen() override;
  void OnLinkLost() override;

 private:
  void OnTrealKey(int code, bool is_down);

  std::set<int> held_;
  StenoKeys chord_;
};

}  // namespace quorvex
