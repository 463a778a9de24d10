#pragma once

#include "writers/machines/machine_writer.h"

namespace quorvex {

/// A MIDI instrument on which the notes of a chord are the keys of a stroke.
class CWriterMD : public MachineWriter {
 public:
  explicit CWriterMD(WriterOptions options);
  ~CWriterMD() override { Close(); }

  void Open(bool resume = false) override;

 protected:
  void OpenLink() override;
  bool BeginRealtime() override;
  void Listen() override;
  void OnLinkLost() override;

 private:
  void AddByte(std::uint8_t byte);
  void AddEvent(int status, int note, int velocity);

  const bool ends_at_first_release_;  ///< and not at the last
  std::uint8_t status_ = 0;           ///< holds until another comes
  std::optional<std::uint8_t> note_;
  StenoKeys held_;
  StenoKeys chord_;
};

}  // namespace quorvex
