#include "writers/pseudo_port.h"

#include <gtest/gtest.h>
#include <poll.h>
#include <unistd.h>

#include "writers/links/serial_settings.h"

namespace quorvex {

PseudoPort::PseudoPort(std::string port) : port_(std::move(port)) { PlugIn(); }

PseudoPort::~PseudoPort() {
  Unplug();
  SetSerialDevice(port_, "");
}

void PseudoPort::PlugIn() {
  line_ = OpenPseudoTerminal();
  SetSerialDevice(port_, line_.name);
}

void PseudoPort::Unplug() { line_.Close(); }

void PseudoPort::Write(std::string_view bytes) {
  ASSERT_EQ(write(line_.far_end, bytes.data(), bytes.size()), static_cast<ssize_t>(bytes.size()));
}

std::string PseudoPort::Read(std::size_t enough) {
  std::string bytes;
  pollfd incoming{line_.far_end, POLLIN, 0};
  while (bytes.size() < enough && poll(&incoming, 1, 2000) > 0) {
    char buffer[4096];
    const ssize_t got = read(line_.far_end, buffer, sizeof buffer);
    if (got <= 0) break;
    bytes.append(buffer, got);
  }
  return bytes;
}

}  // namespace quorvex
