#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// What stands in a settings text such as "COM1:9600,n,8,1".
struct SerialSettings {
  enum class Parity { kNone, kEven, kOdd };

  std::string port;
  int baud = 0;
  Parity parity = Parity::kNone;
  int data_bits = 0;
  int stop_bits = 1;
};

SerialSettings ParseSerialSettings(std::string_view text);
/// The text for what users choose: `port` 0 is COM1, `parity` 0 none, 1 even, 2 odd, 3 mark.
std::string SerialSettingsText(int port, int baud, int parity, int data_bits, int stop_bits);

/// The device behind a port name. Without one of its own, COM1 is /dev/ttyS0 and so on; a path
/// stands for itself.
std::string SerialDevice(std::string_view port);
void SetSerialDevice(std::string_view port, std::string_view device);
/// The serial devices that this computer has now. Adapters come first, under the names that they
/// keep when they are plugged in again.
std::vector<std::string> ListSerialDevices();
/// The devices in a folder whose names begin so, sorted.
std::vector<std::string> ListDevices(std::string_view folder, std::string_view prefix);
/// Why a device didn't open, for a value of errno: "/dev/ttyUSB0 is missing".
std::string DescribeDeviceError(const std::string& device, int error);

}  // namespace quorvex
