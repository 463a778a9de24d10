#include "writers/links/usb_writer_link.h"

#include <utility>

#include "core/log.h"
#include "writers/links/port_log.h"

namespace quorvex {
namespace {

void LogFrame(std::string_view direction, std::string_view frame) {
  if (!IsPortLogOn()) return;
  constexpr std::size_t kBytesOfLine = 16;
  std::string text = "\n" + std::string(direction) + " USB command";
  for (std::size_t at = 0; at < frame.size(); at += kBytesOfLine) {
    text += "\n" + HexBytes(frame.substr(at, kBytesOfLine), " ");
  }
  WriteLog(text + "\n");
}

}  // namespace

bool UsbWriterLink::OpenPort() {
  Close();
  reply_.clear();
  std::shared_ptr<UsbDevice> device = open_(why_not_);
  if (!device && why_not_.empty()) why_not_ = "no writer is plugged into USB";
  std::lock_guard lock(mutex_);
  device_ = std::move(device);
  return device_ != nullptr;
}

void UsbWriterLink::Close() {
  std::lock_guard lock(mutex_);
  device_ = nullptr;
}

std::shared_ptr<UsbDevice> UsbWriterLink::Device() const {
  std::lock_guard lock(mutex_);
  return device_;
}

std::size_t UsbWriterLink::WriteString(std::string_view frame) {
  const auto device = Device();
  if (!device) return 0;
  LogFrame("Send", frame);
  if (device->Write(frame)) return frame.size();
  Close();
  return 0;
}

bool UsbWriterLink::WaitForInput(int milliseconds) {
  const auto device = Device();
  if (!device || !reply_.empty()) return !reply_.empty();
  const std::optional<std::string> reply = device->Read(std::chrono::milliseconds(milliseconds));
  if (!reply) Close();
  reply_ = reply.value_or("");
  if (!reply_.empty()) LogFrame("Receive", reply_);
  return !reply_.empty();
}

std::string UsbWriterLink::ReadAvailable() {
  WaitForInput(0);
  return std::exchange(reply_, {});
}

}  // namespace quorvex
