#include "usb/usb_testbed.h"

#include <algorithm>
#include <cerrno>
#include <cstddef>
#include <cstring>
#include <map>
#include <stdexcept>
#include <utility>
#include <vector>

#include <linux/usbdevice_fs.h>
#include <sys/ioctl.h>
#include <umockdev.h>

#include "core/text/strings.h"

namespace quorvex {
namespace {

constexpr char kNode[] = "/dev/bus/usb/001/002";
constexpr int kIn = 0x83;
constexpr int kOut = 0x04;

std::string Word(int number) { return ByteToHex(number & 0xFF) + ByteToHex(number >> 8); }

std::string DescribeDevice(int vendor, int product) {
  const std::string descriptors =
      "1201000200000040" + Word(vendor) + Word(product) +
      "000100000001"                                    // the device
      "09023E000201008032"                              // its configuration
      "0904000002080650000705810240000007050202400000"  // its memory card
      "0904010003FF000000"                              // the writer, which has
      "07058503080001"                                  // an interrupt pipe
      "0705830240000007050402400000";                   // and the two bulk pipes kIn and kOut
  return "P: /devices/usb1/1-1\nN: bus/usb/001/002\nE: SUBSYSTEM=usb\nE: DEVTYPE=usb_device\n"
         "E: DEVNAME=/dev/bus/usb/001/002\nE: BUSNUM=001\nE: DEVNUM=002\nA: busnum=1\\n\n"
         "A: devnum=2\\n\nA: speed=12\\n\nA: bConfigurationValue=1\\n\nH: descriptors=" +
         descriptors + "\n";
}

/// Null when the program has been killed in the midst of its call.
UMockdevIoctlData* Resolve(UMockdevIoctlData* pointer, std::size_t offset, std::size_t size) {
  return umockdev_ioctl_data_resolve(pointer, offset, size, nullptr);
}

}  // namespace

/// Answers libusb's calls as the kernel would, on a thread of umockdev.
struct UsbTestbed::Kernel {
  struct Transfer {
    UMockdevIoctlData* block;
    UMockdevIoctlData* buffer;
    bool has_ended = false;
    /// The bus has a frame each millisecond, and nothing comes before the next one.
    gint64 next_frame = g_get_monotonic_time() + 1000;

    usbdevfs_urb& urb() const { return *reinterpret_cast<usbdevfs_urb*>(block->data); }
    void End(int status, std::size_t length = 0) {
      urb().status = status;
      urb().actual_length = static_cast<int>(length);
      has_ended = true;
    }
    void Free() const {
      g_object_unref(buffer);
      g_object_unref(block);
    }
  };

  MachineLine& line;
  UMockdevTestbed* testbed = umockdev_testbed_new();
  UMockdevIoctlBase* handler = umockdev_ioctl_base_new();
  /// They end with the program that has begun them, even if that was killed.
  std::map<UMockdevIoctlClient*, std::vector<Transfer>> transfers_of = {};

  static gboolean OnCall(UMockdevIoctlBase*, UMockdevIoctlClient* client, Kernel* kernel) {
    const int error =
        kernel->Answer(umockdev_ioctl_client_get_request(client),
                       umockdev_ioctl_client_get_arg(client), kernel->TransfersOf(client));
    umockdev_ioctl_client_complete(client, error == 0 ? 0 : -1, error);
    return true;
  }

  static void OnEnd(UMockdevIoctlBase*, UMockdevIoctlClient* client, Kernel* kernel) {
    for (const Transfer& left : std::exchange(kernel->TransfersOf(client), {})) left.Free();
  }

  /// Umockdev would let go of a killed program too early: later ones then wait for ever.
  std::vector<Transfer>& TransfersOf(UMockdevIoctlClient* client) {
    const auto [found, is_new] = transfers_of.try_emplace(client);
    if (is_new) g_object_ref(client);
    return found->second;
  }

  int Answer(unsigned long request, UMockdevIoctlData* argument, std::vector<Transfer>& transfers) {
    if (request == USBDEVFS_REAPURBNDELAY) return Reap(argument, transfers);
    if (request == USBDEVFS_DISCARDURB) {
      return Discard(*reinterpret_cast<gulong*>(argument->data), transfers);
    }
    if (!line.IsPlugged()) return ENODEV;
    if (request == USBDEVFS_SUBMITURB) return Submit(argument, transfers);
    if (request == USBDEVFS_GET_CAPABILITIES) {
      g_autoptr(UMockdevIoctlData) answer = Resolve(argument, 0, sizeof(std::uint32_t));
      if (!answer) return EFAULT;
      *reinterpret_cast<std::uint32_t*>(answer->data) = USBDEVFS_CAP_BULK_SCATTER_GATHER;
    }
    return 0;
  }

  int Submit(UMockdevIoctlData* argument, std::vector<Transfer>& transfers) {
    Transfer transfer{Resolve(argument, 0, sizeof(usbdevfs_urb)), nullptr};
    if (!transfer.block) return EFAULT;
    const std::size_t size = transfer.urb().buffer_length;
    transfer.buffer = Resolve(transfer.block, offsetof(usbdevfs_urb, buffer), size);
    if (!transfer.buffer) {
      g_object_unref(transfer.block);
      return EFAULT;
    }
    if (transfer.urb().endpoint == kOut) {
      line.Write({reinterpret_cast<char*>(transfer.buffer->data), size});
      transfer.End(0, size);
    } else if (transfer.urb().endpoint != kIn) {
      transfer.End(-EPIPE);
    }
    transfers.push_back(transfer);
    return 0;
  }

  int Discard(gulong address, std::vector<Transfer>& transfers) {
    for (Transfer& transfer : transfers) {
      if (transfer.has_ended || transfer.block->client_addr != address) continue;
      transfer.End(-ENOENT);
      return 0;
    }
    return EINVAL;
  }

  void Fill(Transfer& transfer) {
    const std::optional<std::string> reply = line.Read();
    if (!reply) return transfer.End(-ESHUTDOWN);
    if (reply->empty()) return;
    std::memcpy(transfer.buffer->data, reply->data(), reply->size());
    transfer.End(0, reply->size());
  }

  int Reap(UMockdevIoctlData* argument, std::vector<Transfer>& transfers) {
    for (Transfer& transfer : transfers) {
      if (!transfer.has_ended && g_get_monotonic_time() >= transfer.next_frame) Fill(transfer);
    }
    const auto ended = std::ranges::find(transfers, true, &Transfer::has_ended);
    if (ended == transfers.end()) {
      g_usleep(1000);  // the node always seems ready, so libusb would spin
      return EAGAIN;
    }
    g_autoptr(UMockdevIoctlData) answer = Resolve(argument, 0, sizeof(void*));
    if (!answer) return EFAULT;
    umockdev_ioctl_data_set_ptr(answer, 0, ended->block);
    ended->Free();
    transfers.erase(ended);
    return 0;
  }
};

UsbTestbed::UsbTestbed(MachineLine& line, int vendor, int product) : kernel_(new Kernel{line}) {
  g_signal_connect(kernel_->handler, "handle-ioctl", G_CALLBACK(Kernel::OnCall), kernel_.get());
  g_signal_connect(kernel_->handler, "client-vanished", G_CALLBACK(Kernel::OnEnd), kernel_.get());
  const std::string device = DescribeDevice(vendor, product);
  if (!umockdev_testbed_add_from_string(kernel_->testbed, device.c_str(), nullptr) ||
      !umockdev_testbed_attach_ioctl(kernel_->testbed, kNode, kernel_->handler, nullptr)) {
    throw std::runtime_error("The USB testbed could not be made.");
  }
}

UsbTestbed::~UsbTestbed() {
  umockdev_testbed_detach_ioctl(kernel_->testbed, kNode, nullptr);
  g_object_unref(kernel_->testbed);
  g_object_unref(kernel_->handler);
}

std::string UsbTestbed::root() const {
  g_autofree gchar* root = umockdev_testbed_get_root_dir(kernel_->testbed);
  return root;
}

}  // namespace quorvex
