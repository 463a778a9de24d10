#pragma once

#include <string>
#include <vector>

#include "support/pseudo_terminal.h"

namespace quorvex {

/// A modem on a pseudo-terminal. It only works while the test calls `Step`.
class ModemSimulator {
 public:
  ModemSimulator();
  ~ModemSimulator();
  ModemSimulator(const ModemSimulator&) = delete;
  ModemSimulator& operator=(const ModemSimulator&) = delete;

  const std::string& port() const { return line_.name; }
  void Step();
  void Say(const std::string& result);
  void LoseCarrier();
  void Unplug();

  std::string dial_result = "CONNECT 2400";  ///< if empty, the line rings forever
  bool is_mute = false;
  std::vector<std::string> commands;  ///< including "+++"
  std::string carried;                ///< text that has reached the other end

 private:
  void Obey(const std::string& command);

  PseudoTerminal line_;
  bool is_online_ = false;
  std::string heard_;
};

}  // namespace quorvex
