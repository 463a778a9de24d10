#pragma once

// Machines that number their strokes, so that the program can ask again for those that the line has
// lost.

#include "support/machines/machine.h"

namespace quorvex {

class PassportMachine : public SimulatedMachine {
 public:
  void Press(const StenoKeys& keys) override;
  std::string Noise() const override { return "<?>\x01\xF0 7/S8>"; }

 private:
  void HearByte(std::uint8_t byte) override;
  void SendStroke(std::size_t number);

  Recording strokes_;
  std::string request_;
};

/// StenoRAM II and later. Its memory holds the first stored recording, or the strokes pressed so
/// far.
class StenoramMachine : public SimulatedMachine {
 public:
  /// Replies carry the number of their first stroke if `names_first` is true, otherwise that of
  /// their last.
  explicit StenoramMachine(bool names_first) : names_first_(names_first) {}

  void Press(const StenoKeys& keys) override;
  std::string Noise() const override { return "\x7F\x03"; }

 private:
  void HearByte(std::uint8_t byte) override;
  void Answer(std::string_view request);
  void Reply(int type, const std::string& data);
  Recording& Memory();

  const bool names_first_;
  std::string heard_;
};

/// StenoRAM I. It sends its memory unasked and repeats each block until it is acknowledged. Now and
/// then it misses the first acknowledgement.
class FirstStenoramMachine : public SimulatedMachine {
 public:
  void OnSilence() override;
  std::string Noise() const override { return "\x7F\x03"; }

 private:
  void HearByte(std::uint8_t byte) override;
  std::string Tag() const;

  bool is_deaf_ = false;
  std::string records_;
  int block_ = 0;
  std::string heard_;
};

/// Each USB transfer is one frame. The first recording is called "FILE.001".
class UsbStenographMachine : public SimulatedMachine {
 public:
  void Press(const StenoKeys& keys) override;
  void Hear(std::string_view frame) override;

 private:
  std::string Content() const;

  std::string realtime_;
  std::string open_file_;
};

}  // namespace quorvex
