#pragma once

#include <mutex>

#include "writers/links/usb_device.h"
#include "writers/links/writer_link.h"

namespace quorvex {

/// A writer's USB connection. It carries whole frames, and counts as gone after one has failed.
class UsbWriterLink : public WriterLink {
 public:
  explicit UsbWriterLink(UsbDeviceOpener open = OpenUsbWriter) : open_(std::move(open)) {}

  bool OpenPort() override;
  void Close() override;
  bool IsAlive() const override { return Device() != nullptr; }
  std::string DescribeLastError() const override { return why_not_; }

  std::size_t WriteString(std::string_view frame) override;
  bool WaitForInput(int milliseconds) override;
  std::string ReadAvailable() override;

 private:
  /// Stays open as long as the caller holds it, whoever closes the link meanwhile.
  std::shared_ptr<UsbDevice> Device() const;

  UsbDeviceOpener open_;
  std::string why_not_;
  std::string reply_;  ///< has come but isn't taken yet
  mutable std::mutex mutex_;
  std::shared_ptr<UsbDevice> device_;
};

}  // namespace quorvex
