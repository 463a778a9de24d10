#pragma once

// Machines that number their strokes, so that what the line loses can be asked for again.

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

/// StenoRAM II and later. Its memory is the first recording, or what was pressed.
class StenoramMachine : public SimulatedMachine {
 public:
  /// A reply bears the number of its first or of its last stroke.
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

/// StenoRAM I: sends its memory unasked, each block until it is acknowledged. Now and then it
/// doesn't hear that the first time.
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

/// A transfer is a frame. The first recording is "FILE.001".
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
