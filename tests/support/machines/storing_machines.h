#pragma once

// Machines that send their memory on command, and each live stroke only once.

#include "support/machines/machine.h"

namespace quorvex {

/// Transcriptor X and machines that use the same protocol.
class TranscriptorMachine : public SimulatedMachine {
 public:
  void Press(const StenoKeys& keys) override;
  std::string Noise() const override { return LineBytes(0, 0xC0, 0); }

 protected:
  void HearByte(std::uint8_t byte) override;
  virtual void SendBlock(int high, int low);

 private:
  std::string heard_;
};

/// The Baron cassette reader. It plays one recording after the other, and then sends empty blocks.
class CassetteMachine : public TranscriptorMachine {
 private:
  void SendBlock(int high, int number) override;

  std::size_t recording_ = 0;
  std::size_t offset_ = 0;
  int last_number_ = 0;
  std::string last_block_;
};

class FlashMachine : public SimulatedMachine {
 public:
  /// Five of these strokes mark the end of a recording.
  static constexpr StenoKeys kEndMark = {{0x40, 0x10, 0x00}};

  void Press(const StenoKeys& keys) override;
  std::string Noise() const override { return "\x78\x01\x02\xFF"; }

 private:
  void HearByte(std::uint8_t byte) override;

  int previous_ = 0;
};

class MeritwriterMachine : public SimulatedMachine {
 public:
  static constexpr StenoKeys kEndMark = {{0xFF, 0xFF, 0xFF}};

  void Press(const StenoKeys& keys) override;
  bool IsLive() const override { return live_ && rested_; }
  void OnSilence() override { rested_ = live_; }
  /// The commands to erase or format that the machine has received, in order.
  const std::vector<std::string>& chores() const { return chores_; }

 private:
  void HearByte(std::uint8_t byte) override;
  void SendNextStored();

  std::string line_;
  std::vector<std::string> chores_;
  bool live_ = false;
  bool rested_ = false;
  bool sending_ = false;
  std::size_t sent_ = 0;
};

class EzMachine : public SimulatedMachine {
 public:
  void Press(const StenoKeys& keys) override;
  bool IsLive() const override { return live_; }
  void OnSilence() override;
  std::string Noise() const override { return "\x20\x11"; }

 private:
  void HearByte(std::uint8_t byte) override;

  std::string heard_;
  bool live_ = false;
};

/// The Base 6 cassette reader. Every fifth block isn't ready when it is first requested.
class Base6Machine : public SimulatedMachine {
 private:
  void HearByte(std::uint8_t byte) override;
  void SendBlock();

  bool started_ = false;
  bool busy_ = true;
  int letter_ = 0;
  int block_ = -1;
  int delivered_ = 0;  ///< blocks sent so far
  bool hesitated_ = false;
};

}  // namespace quorvex
