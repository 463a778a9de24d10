#include "writers/links/midi_input.h"

#include <cerrno>
#include <utility>

#include <fcntl.h>
#include <poll.h>
#include <sys/stat.h>
#include <unistd.h>

#include "writers/links/serial_settings.h"

namespace quorvex {

std::vector<std::string> ListMidiDevices() { return ListDevices("/dev/snd", "midi"); }

bool MidiInput::OpenPort() {
  Close();
  const std::vector<std::string> devices = path_.empty() ? ListMidiDevices() : std::vector{path_};
  if (devices.empty()) {
    why_not_ = "no MIDI instrument is plugged in";
    return false;
  }
  const int device = open(devices[0].c_str(), O_RDONLY | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
  if (device < 0) {
    why_not_ = DescribeDeviceError(devices[0], errno);
    return false;
  }
  // A plain file would be played again and again.
  if (struct stat about; fstat(device, &about) != 0 || !S_ISCHR(about.st_mode)) {
    why_not_ = devices[0] + " is no MIDI device";
    close(device);
    return false;
  }
  std::lock_guard lock(mutex_);
  descriptor_ = device;
  return true;
}

void MidiInput::Close() {
  std::lock_guard lock(mutex_);
  if (descriptor_ >= 0) close(std::exchange(descriptor_, -1));
}

int MidiInput::descriptor() const {
  std::lock_guard lock(mutex_);
  return descriptor_;
}

bool MidiInput::WaitForInput(int milliseconds) {
  pollfd device{descriptor(), POLLIN, 0};
  return poll(&device, 1, milliseconds) > 0;
}

std::string MidiInput::ReadAvailable() {
  std::lock_guard lock(mutex_);
  if (descriptor_ < 0) return {};
  char bytes[1024];
  const ssize_t got = read(descriptor_, bytes, sizeof bytes);
  if (got > 0) return std::string(bytes, got);
  const bool is_unplugged = got == 0 || (errno != EAGAIN && errno != EINTR);
  if (is_unplugged) close(std::exchange(descriptor_, -1));
  return {};
}

}  // namespace quorvex
