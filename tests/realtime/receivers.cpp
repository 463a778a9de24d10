#include "realtime/receivers.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <termios.h>
#include <unistd.h>

#include "writers/links/serial_settings.h"

namespace quorvex {
namespace {

/// Reads what has arrived so far. Returns false if the other side has closed.
bool ReadAvailable(int file, std::string& text) {
  char buffer[4096];
  ssize_t got;
  while ((got = read(file, buffer, sizeof buffer)) > 0) text.append(buffer, got);
  return got < 0 && errno == EAGAIN;
}

}  // namespace

std::string AsShown(const std::string& received) {
  std::string shown;
  for (const char c : received) {
    if (c != '\b') {
      shown += c;
    } else if (!shown.empty()) {
      shown.pop_back();
    }
  }
  return shown;
}

TcpReceiver::TcpReceiver() {
  Start();  // finds a free port
  Stop();
}

void TcpReceiver::Start() {
  listener_ = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  const int on = 1;
  setsockopt(listener_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  address.sin_port = htons(port_);
  socklen_t size = sizeof address;
  ASSERT_EQ(bind(listener_, reinterpret_cast<sockaddr*>(&address), size), 0);
  ASSERT_EQ(listen(listener_, 1), 0);
  getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
  port_ = ntohs(address.sin_port);
}

void TcpReceiver::Stop() {
  for (int* file : {&connection_, &listener_}) {
    if (*file >= 0) close(*file);
    *file = -1;
  }
}

void TcpReceiver::Read() {
  if (connection_ < 0 && listener_ >= 0) {
    connection_ = accept4(listener_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (connection_ >= 0) ++callers_;
  }
  if (connection_ < 0 || ReadAvailable(connection_, text)) return;
  close(connection_);
  connection_ = -1;
}

SerialReceiver::SerialReceiver(int port)
    : port_("COM" + std::to_string(port + 1)), line_(OpenPseudoTerminal()) {
  SetSerialDevice(port_, line_.name);
}

SerialReceiver::~SerialReceiver() {
  line_.Close();
  SetSerialDevice(port_, "");
}

void SerialReceiver::Read() { ReadAvailable(line_.far_end, text); }

void SerialReceiver::SetReady(bool ready) { tcflow(line_.port, ready ? TCOON : TCOOFF); }

}  // namespace quorvex
