#include "writers/links/serial_file.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <system_error>
#include <thread>

#include <asm/termbits.h>
#include <fcntl.h>
#include <poll.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include "core/log.h"
#include "writers/links/port_log.h"

namespace quorvex {
namespace {

/// The most bytes that may wait to be sent. More stay behind only on a line that nobody reads.
constexpr std::size_t kMostWaiting = 1 << 20;

/// 115000 is what users are offered for the rate that every device calls 115200.
int RealBaud(int baud) { return baud == 115000 ? 115200 : baud; }

bool SetParameters(int descriptor, const SerialSettings& settings) {
  if (settings.baud <= 0 || settings.data_bits < 5 || settings.data_bits > 8) {
    errno = EINVAL;
    return false;
  }
  termios2 line{};
  if (ioctl(descriptor, TCGETS2, &line) != 0) return false;

  // Every byte comes and goes as it is.
  line.c_iflag = IGNBRK;
  line.c_oflag = 0;
  line.c_lflag = 0;
  line.c_cc[VMIN] = 0;
  line.c_cc[VTIME] = 0;

  const tcflag_t sizes[] = {CS5, CS6, CS7, CS8};
  line.c_cflag = BOTHER | CREAD | CLOCAL | HUPCL | sizes[settings.data_bits - 5];
  if (settings.stop_bits == 2) line.c_cflag |= CSTOPB;
  if (settings.parity != SerialSettings::Parity::kNone) line.c_cflag |= PARENB;
  if (settings.parity == SerialSettings::Parity::kOdd) line.c_cflag |= PARODD;
  line.c_ispeed = line.c_ospeed = RealBaud(settings.baud);
  return ioctl(descriptor, TCSETS2, &line) == 0;
}

void SetModemLine(int descriptor, int line, bool on) {
  ioctl(descriptor, on ? TIOCMBIS : TIOCMBIC, &line);
}

int Milliseconds(std::chrono::steady_clock::duration time) {
  return static_cast<int>(std::chrono::ceil<std::chrono::milliseconds>(time).count());
}

}  // namespace

CSerialFile::~CSerialFile() { Close(); }

bool CSerialFile::Open(std::string_view settings) {
  std::lock_guard lock(mutex_);
  CloseLine();
  if (settings.empty()) {
    last_error_ = EINVAL;
    return false;
  }
  settings_ = settings;
  return OpenStored();
}

bool CSerialFile::OpenPort() {
  std::lock_guard lock(mutex_);
  CloseLine();
  return OpenStored();
}

bool CSerialFile::OpenStored() {
  const SerialSettings settings = ParseSerialSettings(settings_);
  const int line =
      open(SerialDevice(settings.port).c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
  if (line < 0) return Fail();
  // The lock keeps out other copies of the program, the exclusive mode all other programs.
  if (flock(line, LOCK_EX | LOCK_NB) != 0 || !SetParameters(line, settings)) {
    Fail();
    close(line);
    return false;
  }
  ioctl(line, TIOCEXCL);
  return TakeLine(line);
}

bool CSerialFile::Attach(int descriptor) {
  std::lock_guard lock(mutex_);
  CloseLine();
  if (fcntl(descriptor, F_SETFL, fcntl(descriptor, F_GETFL) | O_NONBLOCK) != 0) return Fail();
  return TakeLine(descriptor);
}

bool CSerialFile::TakeLine(int descriptor) {
  ioctl(descriptor, TCFLSH, TCIOFLUSH);
  SetModemLine(descriptor, TIOCM_DTR, true);
  descriptor_ = descriptor;
  alive_ = true;
  waiting_.clear();
  LineErrors errors;
  errors_ = LineErrors::Read(descriptor, errors) ? std::optional(errors) : std::nullopt;
  return true;
}

void CSerialFile::Close() {
  std::lock_guard lock(mutex_);
  CloseLine();
}

void CSerialFile::CloseLine() {
  if (descriptor_ < 0) return;
  LogNewErrors();
  SetModemLine(descriptor_, TIOCM_DTR, false);
  // Closing would wait for a line that takes nothing any more.
  int unsent = 0;
  ioctl(descriptor_, TIOCOUTQ, &unsent);
  ioctl(descriptor_, TCFLSH, unsent > 0 ? TCIOFLUSH : TCIFLUSH);
  ioctl(descriptor_, TIOCNXCL);
  if (close(descriptor_) != 0) {
    Fail();
    WriteLog("Error closing serial port " + settings_ + ", " +
             std::generic_category().message(last_error_));
  }
  descriptor_ = -1;
  alive_ = false;
  waiting_.clear();
}

bool CSerialFile::Fail() {
  last_error_ = errno;
  return false;
}

bool CSerialFile::IsOpen() const {
  std::lock_guard lock(mutex_);
  return descriptor_ >= 0;
}

bool CSerialFile::IsAlive() const {
  std::lock_guard lock(mutex_);
  return alive_;
}

std::string CSerialFile::settings() const {
  std::lock_guard lock(mutex_);
  return settings_;
}

std::string CSerialFile::DescribeLastError() const {
  return DescribeDeviceError(SerialDevice(ParseSerialSettings(settings()).port), last_error_);
}

int CSerialFile::descriptor() const {
  std::lock_guard lock(mutex_);
  return descriptor_;
}

std::size_t CSerialFile::GetInputQueueCount() {
  std::lock_guard lock(mutex_);
  if (!alive_) return 0;
  SendWaiting();
  LogNewErrors();
  int count = 0;
  if (ioctl(descriptor_, FIONREAD, &count) == 0 && count > 0) return count;
  pollfd line{descriptor_, POLLIN, 0};
  if (poll(&line, 1, 0) > 0 && (line.revents & (POLLHUP | POLLERR | POLLNVAL))) {
    WriteLog("Serial port " + settings_ + " has gone.");
    alive_ = false;
  }
  return 0;
}

std::size_t CSerialFile::GetOutputQueueCount() {
  std::lock_guard lock(mutex_);
  if (!alive_) return 0;
  SendWaiting();
  int in_driver = 0;
  ioctl(descriptor_, TIOCOUTQ, &in_driver);
  return waiting_.size() + in_driver;
}

std::size_t CSerialFile::Read(void* buffer, std::size_t count) {
  std::lock_guard lock(mutex_);
  if (!alive_ || buffer == nullptr || count == 0) return 0;
  const ssize_t got = read(descriptor_, buffer, count);
  if (got <= 0) {
    if (got < 0 && errno != EAGAIN) Fail();
    return 0;
  }
  LogBytes('R', {static_cast<const char*>(buffer), static_cast<std::size_t>(got)});
  return got;
}

std::string CSerialFile::ReadAvailable() {
  std::string bytes(GetInputQueueCount(), '\0');
  bytes.resize(Read(bytes.data(), bytes.size()));
  return bytes;
}

void CSerialFile::DrainInput() {
  while (!ReadAvailable().empty()) continue;
}

bool CSerialFile::WaitForInput(int milliseconds) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
  while (!BytesAvailable()) {
    const int left = Milliseconds(end - std::chrono::steady_clock::now());
    if (left <= 0 || !IsAlive()) return false;
    pollfd line{descriptor(), POLLIN, 0};
    poll(&line, 1, left);
  }
  return true;
}

bool CSerialFile::Write(std::string_view bytes) {
  std::lock_guard lock(mutex_);
  if (!alive_ || waiting_.size() + bytes.size() > kMostWaiting) return false;
  waiting_ += bytes;
  SendWaiting();
  return alive_;
}

std::size_t CSerialFile::WriteString(std::string_view text) {
  {
    std::lock_guard lock(mutex_);
    if (IsPortLogOn()) {
      if (descriptor_ >= 0) {
        LogBytes('W', text);
      } else {
        WriteLog(settings_.substr(0, 5) + "W:Not open\n");
      }
    }
  }
  return Write(text) ? text.size() : 0;
}

void CSerialFile::SendWaiting() {
  while (!waiting_.empty()) {
    const ssize_t sent = write(descriptor_, waiting_.data(), waiting_.size());
    if (sent < 0 && errno == EINTR) continue;
    if (sent < 0 && errno != EAGAIN) {
      Fail();
      WriteLog("Output error:" + std::to_string(last_error_) + "\n");
      alive_ = false;
      waiting_.clear();
    }
    if (sent <= 0) return;
    waiting_.erase(0, sent);
  }
}

bool CSerialFile::WaitForOutput(int milliseconds) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
  while (GetOutputQueueCount() > 0) {
    if (std::chrono::steady_clock::now() >= end) {
      WriteLog("Output error timeout.");
      return false;
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return IsAlive();
}

void CSerialFile::SetFlowControl(int bits) {
  std::lock_guard lock(mutex_);
  termios2 line{};
  if (descriptor_ < 0) return;
  if (ioctl(descriptor_, TCGETS2, &line) != 0) {
    Fail();
    return;
  }
  line.c_cflag = (line.c_cflag & ~CRTSCTS) | (bits & kCtsDsr ? CRTSCTS : 0);
  line.c_iflag = (line.c_iflag & ~(IXON | IXOFF)) | (bits & kXonXoff ? IXON | IXOFF : 0);
  line.c_cc[VSTART] = 0x11;
  line.c_cc[VSTOP] = 0x13;
  if (ioctl(descriptor_, TCSETS2, &line) != 0) Fail();
}

void CSerialFile::RaiseRts() {
  std::lock_guard lock(mutex_);
  if (descriptor_ >= 0) SetModemLine(descriptor_, TIOCM_RTS, true);
}

bool CSerialFile::IsCarrierDetected() const {
  std::lock_guard lock(mutex_);
  if (descriptor_ < 0) return false;
  int lines = 0;
  return ioctl(descriptor_, TIOCMGET, &lines) != 0 || (lines & TIOCM_CAR) != 0;
}

void CSerialFile::LogNewErrors() {
  LineErrors now;
  if (!errors_ || !LineErrors::Read(descriptor_, now) || now == *errors_) return;
  const std::string text = DescribeNewErrors(*errors_, now);
  errors_ = now;
  int count = 0;
  ioctl(descriptor_, FIONREAD, &count);
  WriteLog("Serial error:[" + text + "](" + std::to_string(count) + " in input_queue)");
}

void CSerialFile::LogBytes(char direction, std::string_view bytes) const {
  if (!IsPortLogOn()) return;
  WriteLog(settings_.substr(0, 5) + direction + ":" + HexBytes(bytes) + "\n");
}

}  // namespace quorvex
