#include "support/modem_simulator.h"

#include <cstdlib>
#include <stdexcept>
#include <utility>

#include <unistd.h>

namespace quorvex {

ModemSimulator::ModemSimulator() : line_(OpenPseudoTerminal()) {}

ModemSimulator::~ModemSimulator() { Unplug(); }

void ModemSimulator::Unplug() { line_.Close(); }

void ModemSimulator::Say(const std::string& result) {
  const std::string text = "\r\n" + result + "\r\n";
  if (!is_mute && write(line_.far_end, text.data(), text.size()) < 0) throw std::runtime_error("No line");
}

void ModemSimulator::LoseCarrier() {
  is_online_ = false;
  Say("NO CARRIER");
}

void ModemSimulator::Step() {
  for (char byte; read(line_.far_end, &byte, 1) == 1;) {
    if (is_online_) {
      carried += byte;
      if (!carried.ends_with("+++")) continue;
      carried.resize(carried.size() - 3);
      is_online_ = false;
      Obey("+++");
    } else if (byte != '\r') {
      heard_ += byte;
    } else if (!heard_.empty()) {
      Obey(std::exchange(heard_, {}));
    }
  }
}

void ModemSimulator::Obey(const std::string& command) {
  commands.push_back(command);
  if (!command.starts_with("ATD")) return Say("OK");
  is_online_ = dial_result.starts_with("CONNECT");
  if (!dial_result.empty()) Say(dial_result);
}

}  // namespace quorvex
