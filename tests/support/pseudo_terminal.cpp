#include "support/pseudo_terminal.h"

#include <fcntl.h>
#include <pty.h>
#include <stdexcept>
#include <termios.h>
#include <unistd.h>
#include <utility>

namespace quorvex {

void PseudoTerminal::Close() {
  for (int* end : {&far_end, &port}) {
    if (*end >= 0) close(std::exchange(*end, -1));
  }
}

PseudoTerminal OpenPseudoTerminal() {
  termios raw{};
  cfmakeraw(&raw);
  raw.c_cflag |= CREAD;
  cfsetspeed(&raw, B9600);
  PseudoTerminal line;
  if (openpty(&line.far_end, &line.port, nullptr, &raw, nullptr) != 0) {
    throw std::runtime_error("No terminal");
  }
  line.name = ttyname(line.port);
  for (const int end : {line.far_end, line.port}) fcntl(end, F_SETFD, FD_CLOEXEC);
  fcntl(line.far_end, F_SETFL, O_RDWR | O_NONBLOCK);
  return line;
}

}  // namespace quorvex
