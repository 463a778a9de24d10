#include "writers/links/serial_settings.h"

#include <cerrno>
#include <filesystem>
#include <map>
#include <mutex>
#include <set>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "writers/links/device_use.h"

namespace quorvex {
namespace {

struct Devices {
  std::mutex mutex;
  std::map<std::string, std::string, std::less<>> by_port;

  static Devices& Get() {
    static Devices devices;
    return devices;
  }
};

/// Takes the text before the mark out of `rest`; all of it when there is no mark.
std::string_view TakeField(std::string_view& rest, char mark) {
  const auto end = rest.find(mark);
  const auto field = rest.substr(0, end);
  rest.remove_prefix(end == rest.npos ? rest.size() : end + 1);
  return field;
}

}  // namespace

SerialSettings ParseSerialSettings(std::string_view text) {
  SerialSettings settings;
  settings.port = TakeField(text, ':');
  settings.baud = StringToInt(TakeField(text, ','));
  const auto parity = TakeField(text, ',');
  if (parity == "e" || parity == "E") settings.parity = SerialSettings::Parity::kEven;
  if (parity == "o" || parity == "O") settings.parity = SerialSettings::Parity::kOdd;
  settings.data_bits = StringToInt(TakeField(text, ','));
  settings.stop_bits = text == "2" ? 2 : 1;
  return settings;
}

std::string SerialSettingsText(int port, int baud, int parity, int data_bits, int stop_bits) {
  const char* letters[] = {"n", "e", "o", "m"};
  return "COM" + std::to_string((port & 0xFF) + 1) + ":" + std::to_string(baud) + "," +
         (parity >= 0 && parity <= 3 ? letters[parity] : "") + "," + std::to_string(data_bits) +
         "," + std::to_string(stop_bits);
}

std::string SerialDevice(std::string_view port) {
  if (port.starts_with('/')) return std::string(port);
  auto& devices = Devices::Get();
  std::lock_guard lock(devices.mutex);
  const auto found = devices.by_port.find(port);
  if (found != devices.by_port.end()) return found->second;
  if (!port.starts_with("COM")) return "/dev/" + std::string(port);
  return "/dev/ttyS" + std::to_string(StringToInt(port.substr(3)) - 1);
}

std::vector<std::string> ListDevices(std::string_view folder, std::string_view prefix) {
  std::set<std::string> found;
  std::error_code error;
  for (std::filesystem::directory_iterator entry(folder, error), end; entry != end;
       entry.increment(error)) {
    if (entry->path().filename().string().starts_with(prefix)) found.insert(entry->path());
  }
  return {found.begin(), found.end()};
}

std::string DescribeDeviceError(const std::string& device, int error) {
  switch (error) {
    case ENOENT:
    case ENODEV:
    case ENXIO:
    case EIO:  // of a port that has a name but no hardware
      return device + " is missing";
    case EBUSY:
    case EWOULDBLOCK:
      return device + ' ' + DescribeUseOf(device);
    case EACCES:
    case EPERM:
      return "no permission to use " + device;
    case ENOTTY:
      return device + " is no serial port";
    default:
      return device + ": " + std::generic_category().message(error);
  }
}

std::vector<std::string> ListSerialDevices() {
  constexpr std::pair<const char*, const char*> kPlaces[] = {{"/dev/serial/by-id", ""},
                                                             {"/dev", "ttyUSB"},
                                                             {"/dev", "ttyACM"},
                                                             {"/dev", "rfcomm"},
                                                             {"/dev", "ttyS"}};
  std::vector<std::string> devices;
  for (const auto& [folder, prefix] : kPlaces) {
    const std::vector<std::string> found = ListDevices(folder, prefix);
    devices.insert(devices.end(), found.begin(), found.end());
  }
  return devices;
}

void SetSerialDevice(std::string_view port, std::string_view device) {
  auto& devices = Devices::Get();
  std::lock_guard lock(devices.mutex);
  if (device.empty()) {
    devices.by_port.erase(std::string(port));
  } else {
    devices.by_port.insert_or_assign(std::string(port), std::string(device));
  }
}

}  // namespace quorvex
