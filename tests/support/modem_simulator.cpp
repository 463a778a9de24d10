#include "support/modem_simulator.h"

#include <cstdlib>
#include <stdexcept>
#include <utility>

#include <fcntl.h>
#include <termios.h>
#include <unistd.h>

namespace quorvex {

ModemSimulator::ModemSimulator()
    : master_(posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC)) {
  if (grantpt(master_) != 0 || unlockpt(master_) != 0) throw std::runtime_error("No terminal");
  port_ = ptsname(master_);
  slave_ = open(port_.c_str(), O_RDWR | O_NOCTTY | O_CLOEXEC);
  termios modes;
  tcgetattr(slave_, &modes);
  cfmakeraw(&modes);
  tcsetattr(slave_, TCSANOW, &modes);
}

ModemSimulator::~ModemSimulator() { Unplug(); }

void ModemSimulator::Unplug() {
  for (int* end : {&master_, &slave_}) {
    if (*end >= 0) close(std::exchange(*end, -1));
  }
}

void ModemSimulator::Say(const std::string& result) {
  const std::string line = "\r\n" + result + "\r\n";
  if (!is_mute && write(master_, line.data(), line.size()) < 0) throw std::runtime_error("No line");
}

void ModemSimulator::LoseCarrier() {
  is_online_ = false;
  Say("NO CARRIER");
}

void ModemSimulator::Step() {
  for (char byte; read(master_, &byte, 1) == 1;) {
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
