#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace quorvex {

/// A writer on USB that has been opened. It is used by one thread at a time.
class UsbDevice {
 public:
  virtual ~UsbDevice() = default;
  /// Sends a frame. False when it didn't go out within a second; the device is opened anew then.
  virtual bool Write(std::string_view frame) = 0;
  /// One reply of at most 8,192 bytes. Empty when none came within `limit`, which may be zero;
  /// nothing when the device has gone.
  virtual std::optional<std::string> Read(std::chrono::milliseconds limit) = 0;
};

/// Opens the first writer that is plugged in. Null when there is none, and `why_not` tells the
/// user.
using UsbDeviceOpener = std::function<std::unique_ptr<UsbDevice>(std::string& why_not)>;

/// The opener that looks at this computer's USB.
std::unique_ptr<UsbDevice> OpenUsbWriter(std::string& why_not);

}  // namespace quorvex
