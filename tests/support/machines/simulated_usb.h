#pragma once

#include <algorithm>
#include <chrono>
#include <optional>
#include <string>
#include <string_view>
#include <thread>

#include "support/machines/machine_line.h"
#include "writers/links/usb_device.h"

namespace quorvex {

/// The computer's end of a cable whose frames are moved by `Write` and `Read`.
class SimulatedUsb : public UsbDevice {
 public:
  explicit SimulatedUsb(MachineLine& line) : line_(line) {}
  bool Write(std::string_view frame) override { return line_.Write(frame); }
  std::optional<std::string> Read(std::chrono::milliseconds limit) override {
    auto reply = line_.Read();
    if (reply == "") std::this_thread::sleep_for(std::min(limit, std::chrono::milliseconds(10)));
    return reply;
  }

 private:
  MachineLine& line_;
};

}  // namespace quorvex
