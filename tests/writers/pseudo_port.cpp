#include "writers/pseudo_port.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <stdlib.h>
#include <termios.h>
#include <unistd.h>

#include "writers/links/serial_settings.h"

namespace quorvex {

PseudoPort::PseudoPort(std::string port) : port_(std::move(port)) { PlugIn(); }

PseudoPort::~PseudoPort() {
  Unplug();
  SetSerialDevice(port_, "");
}

void PseudoPort::PlugIn() {
  master_ = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC);
  ASSERT_GE(master_, 0);
  ASSERT_EQ(grantpt(master_), 0);
  ASSERT_EQ(unlockpt(master_), 0);
  SetSerialDevice(port_, ptsname(master_));
}

void PseudoPort::Unplug() {
  if (master_ >= 0) close(master_);
  master_ = -1;
}

void PseudoPort::Write(std::string_view bytes) {
  ASSERT_EQ(write(master_, bytes.data(), bytes.size()), static_cast<ssize_t>(bytes.size()));
}

std::string PseudoPort::Read(std::size_t enough) {
  std::string bytes;
  pollfd line{master_, POLLIN, 0};
  while (bytes.size() < enough && poll(&line, 1, 2000) > 0) {
    char buffer[4096];
    const ssize_t got = read(master_, buffer, sizeof buffer);
    if (got <= 0) break;
    bytes.append(buffer, got);
  }
  return bytes;
}

}  // namespace quorvex
