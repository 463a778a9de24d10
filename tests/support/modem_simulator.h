#pragma once

#include <string>
#include <vector>

#include "support/pseudo_terminal.h"

namespace quorvex {

/// A modem on a pseudo-terminal. It does its work in `Step`, on the test's thread.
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

  std::string dial_result = "CONNECT 2400";  ///< empty: it rings for ever
  bool is_mute = false;
  std::vector<std::string> commands;  ///< "+++" among them
  std::string carried;                ///< what the other end has got

 private:
  void Obey(const std::string& command);

  PseudoTerminal line_;
  bool is_online_ = false;
  std::string heard_;
};

}  // namespace quorvex
