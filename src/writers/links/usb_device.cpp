#include "writers/links/usb_device.h"

#include <array>
#include <cstdio>
#include <span>
#include <utility>

#include <libusb.h>

#include "core/log.h"
#include "writers/links/device_use.h"

namespace quorvex {
namespace {

using std::chrono::milliseconds;

constexpr int kVendor = 0x112B;
constexpr int kFirstProduct = 0x01;
constexpr int kLastProduct = 0x13;
constexpr unsigned kWriteLimit = 1000;  // milliseconds
constexpr std::size_t kLongestReply = 8192;

struct Release {
  void operator()(libusb_context* context) const { libusb_exit(context); }
  void operator()(libusb_device** list) const { libusb_free_device_list(list, true); }
  void operator()(libusb_config_descriptor* config) const { libusb_free_config_descriptor(config); }
  void operator()(libusb_device_handle* handle) const { libusb_close(handle); }
  void operator()(libusb_transfer* transfer) const { libusb_free_transfer(transfer); }
};
template <class T>
using Owned = std::unique_ptr<T, Release>;

struct Pipes {
  int interface = 0;
  unsigned char in = 0;
  unsigned char out = 0;
};

bool IsWriter(libusb_device* device) {
  libusb_device_descriptor about;
  return libusb_get_device_descriptor(device, &about) == 0 && about.idVendor == kVendor &&
         about.idProduct >= kFirstProduct && about.idProduct <= kLastProduct;
}

/// The first bulk endpoints of the first interface that has both, and is not the writer's memory
/// card: that one may be mounted.
std::optional<Pipes> FindPipes(libusb_device* device) {
  libusb_config_descriptor* found = nullptr;
  if (libusb_get_config_descriptor(device, 0, &found) != 0) return std::nullopt;
  const Owned<libusb_config_descriptor> config(found);
  for (const libusb_interface& interface : std::span(config->interface, config->bNumInterfaces)) {
    if (interface.num_altsetting == 0) continue;
    const libusb_interface_descriptor& setting = interface.altsetting[0];
    if (setting.bInterfaceClass == LIBUSB_CLASS_MASS_STORAGE) continue;
    Pipes pipes{.interface = setting.bInterfaceNumber};
    for (const auto& endpoint : std::span(setting.endpoint, setting.bNumEndpoints)) {
      if ((endpoint.bmAttributes & LIBUSB_TRANSFER_TYPE_MASK) != LIBUSB_TRANSFER_TYPE_BULK)
        continue;
      unsigned char& pipe = endpoint.bEndpointAddress & LIBUSB_ENDPOINT_IN ? pipes.in : pipes.out;
      if (pipe == 0) pipe = endpoint.bEndpointAddress;
    }
    if (pipes.in != 0 && pipes.out != 0) return pipes;
  }
  return std::nullopt;
}

/// The file by which programs open the device.
std::string DeviceFile(libusb_device* device) {
  char path[32];
  std::snprintf(path, sizeof path, "/dev/bus/usb/%03d/%03d", libusb_get_bus_number(device),
                libusb_get_device_address(device));
  return path;
}

std::string DescribeFailure(libusb_device* device, int error) {
  switch (error) {
    case LIBUSB_ERROR_ACCESS:
      return "no permission to use the writer on USB (install 70-quorvex-writers.rules)";
    case LIBUSB_ERROR_BUSY:
      return "the writer on USB " + DescribeUseOf(DeviceFile(device));
    default:
      return std::string("USB: ") + libusb_strerror(error);
  }
}

/// A writer that was opened by libusb. A read stays open from one call to the next: taking it back
/// at every look could cut a reply.
class LibusbDevice : public UsbDevice {
 public:
  LibusbDevice(Owned<libusb_context> context, Owned<libusb_device_handle> handle, Pipes pipes)
      : context_(std::move(context)), handle_(std::move(handle)), pipes_(pipes) {}

  ~LibusbDevice() override {
    if (is_reading_ && !has_ended_) libusb_cancel_transfer(read_.get());
    const auto latest = std::chrono::steady_clock::now() + milliseconds(kWriteLimit);
    while (is_reading_ && !has_ended_ && std::chrono::steady_clock::now() < latest) {
      HandleEvents(milliseconds(kWriteLimit));
    }
    libusb_release_interface(handle_.get(), pipes_.interface);
  }

  bool Write(std::string_view frame) override {
    std::string bytes(frame);
    int sent = 0;
    const int error = libusb_bulk_transfer(handle_.get(), pipes_.out,
                                           reinterpret_cast<unsigned char*>(bytes.data()),
                                           static_cast<int>(bytes.size()), &sent, kWriteLimit);
    if (error == LIBUSB_ERROR_TIMEOUT) {
      WriteLog("Output error timeout\n");
    } else if (error != 0) {
      WriteLog("Output error " + std::to_string(error) + "\n");
    }
    return error == 0;
  }

  std::optional<std::string> Read(milliseconds limit) override {
    if (!is_reading_ && !BeginReading()) return std::nullopt;
    if (!has_ended_) HandleEvents(limit);
    if (!has_ended_) return std::string();
    is_reading_ = false;
    if (read_->status != LIBUSB_TRANSFER_COMPLETED) return std::nullopt;
    return std::string(reply_.begin(), reply_.begin() + read_->actual_length);
  }

 private:
  bool BeginReading() {
    if (!read_) return false;
    has_ended_ = false;
    libusb_fill_bulk_transfer(
        read_.get(), handle_.get(), pipes_.in, reply_.data(), static_cast<int>(reply_.size()),
        [](libusb_transfer* read) { *static_cast<int*>(read->user_data) = true; }, &has_ended_, 0);
    return is_reading_ = libusb_submit_transfer(read_.get()) == 0;
  }

  void HandleEvents(milliseconds limit) {
    timeval time{limit.count() / 1000, limit.count() % 1000 * 1000};
    libusb_handle_events_timeout_completed(context_.get(), &time, &has_ended_);
  }

  Owned<libusb_context> context_;
  Owned<libusb_transfer> read_{libusb_alloc_transfer(0)};  ///< has to outlast the handle
  Owned<libusb_device_handle> handle_;
  Pipes pipes_;
  std::array<unsigned char, kLongestReply> reply_{};
  bool is_reading_ = false;
  int has_ended_ = false;
};

int Claim(libusb_device* device, const Pipes& pipes, Owned<libusb_device_handle>& handle) {
  libusb_device_handle* opened = nullptr;
  if (const int error = libusb_open(device, &opened)) return error;
  handle.reset(opened);
  libusb_set_auto_detach_kernel_driver(opened, true);
  return libusb_claim_interface(opened, pipes.interface);
}

}  // namespace

std::unique_ptr<UsbDevice> OpenUsbWriter(std::string& why_not) {
  why_not = "no writer is plugged into USB";
  libusb_context* started = nullptr;
  if (libusb_init(&started) != 0) return nullptr;
  Owned<libusb_context> context(started);
  libusb_device** devices = nullptr;
  const ssize_t count = libusb_get_device_list(started, &devices);
  if (count < 0) return nullptr;
  const Owned<libusb_device*> list(devices);

  for (libusb_device* const device : std::span(devices, count)) {
    const std::optional<Pipes> pipes = IsWriter(device) ? FindPipes(device) : std::nullopt;
    if (!pipes) continue;
    Owned<libusb_device_handle> handle;
    const int error = Claim(device, *pipes, handle);
    if (error == 0) {
      return std::make_unique<LibusbDevice>(std::move(context), std::move(handle), *pipes);
    }
    handle.reset();
    why_not = DescribeFailure(device, error);
  }
  return nullptr;
}

}  // namespace quorvex
