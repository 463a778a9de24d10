#pragma once

#include <memory>
#include <string>

#include "support/machines/machine_line.h"

namespace quorvex {

/// A USB bus with one device, which passes its transfers to a simulated machine. Processes see this
/// bus in place of the computer's own if they run under `umockdev-wrapper` with `root` as their
/// UMOCKDEV_DIR. This process does so by itself.
class UsbTestbed {
 public:
  explicit UsbTestbed(MachineLine& line, int vendor = 0x112B, int product = 0x0D);
  ~UsbTestbed();

  std::string root() const;

 private:
  struct Kernel;
  std::unique_ptr<Kernel> kernel_;
};

}  // namespace quorvex
