#pragma once

// Machines that send each stroke once, as it is pressed, and keep nothing.

#include "support/machines/machine.h"

namespace quorvex {

class GeminiMachine : public SimulatedMachine {
 public:
  void Press(const StenoKeys& keys) override;
  std::string Noise() const override { return "\x80\x11\x22"; }  // half a packet
};

class AccuwriterMachine : public SimulatedMachine {
 public:
  void Press(const StenoKeys& keys) override;
  std::string Noise() const override { return "\x01\r"; }
};

class FoniksMachine : public SimulatedMachine {
 public:
  void Press(const StenoKeys& keys) override;
  std::string Noise() const override { return "STK\r\n"; }
};

class GrandjeanMachine : public SimulatedMachine {
 public:
  void Press(const StenoKeys& keys) override;
  std::string Noise() const override { return "WZ"; }
};

class PalanScribeMachine : public SimulatedMachine {
 public:
  void Press(const StenoKeys& keys) override;
  std::string Noise() const override { return " "; }
};

/// Keeps its strokes until the computer asks for them.
class PalantypeMachine : public SimulatedMachine {
 public:
  void Press(const StenoKeys& keys) override;
  bool IsLive() const override { return asked_; }
  std::string Noise() const override { return "\x05\x20\x20\x20"; }  // a frame without its end

 private:
  void HearByte(std::uint8_t byte) override;

  bool asked_ = false;
  std::vector<std::string> waiting_;
};

}  // namespace quorvex
