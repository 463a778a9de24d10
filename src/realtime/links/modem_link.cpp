#include "realtime/links/modem_link.h"

#include <algorithm>
#include <set>

#include "core/log.h"
#include "core/text/strings.h"
#include "writers/modem/tapi_control_center.h"

namespace quorvex {
namespace {

/// How many bytes may wait for the line. More of them wait in the output's own queue.
constexpr std::size_t kEnough = 2048;

/// The modems that are in use, each as often as there are links to it.
std::multiset<int>& UsedModems() {
  static std::multiset<int> ids;
  return ids;
}

}  // namespace

std::string NameModem(int device_id) {
  const CTapiDevice* const device = CTapiControlCenter::Get().GetDevice(device_id);
  return device ? device->name() : "(invalid modem)";
}

ModemLink::ModemLink(int device_id, std::function<void()> on_hang_up)
    : device_id_(device_id), on_hang_up_(std::move(on_hang_up)), name_(NameModem(device_id)) {
  if (!IsInUse(device_id)) WriteLog("Modem ID: " + IntToString(device_id) + ", Device: " + name_);
  UsedModems().insert(device_id);
}

ModemLink::~ModemLink() {
  UsedModems().erase(UsedModems().find(device_id_));
  CTapiDevice* const device = Device();
  if (device && !IsInUse(device_id_) && device->HangUp() && on_hang_up_) on_hang_up_();
}

bool ModemLink::IsInUse(int device_id) { return UsedModems().contains(device_id); }

bool ModemLink::HasCarrier() {
  return std::ranges::any_of(UsedModems(), [](int id) {
    const CTapiDevice* const device = CTapiControlCenter::Get().GetDevice(id);
    return device && device->CarriesData();
  });
}

CTapiDevice* ModemLink::Device() const { return CTapiControlCenter::Get().GetDevice(device_id_); }

void ModemLink::Pump(Time) {
  const CTapiDevice* const device = Device();
  const bool was_connected = std::exchange(connected_, device && device->CarriesData());
  if (device) waiting_ = std::min(waiting_, device->waiting());
  if (was_connected && !connected_) undelivered_ += std::exchange(waiting_, 0);
}

std::string ModemLink::DescribeFailure() const {
  const CTapiDevice* const device = Device();
  if (connected_) return {};
  if (!device) return "This computer has no such modem";
  if (device->state() == CTapiDevice::State::kDialing) return "Dialing";
  return device->failure().empty() ? "No call has been placed" : device->failure();
}

/// Another link to this modem keeps the call.
bool ModemLink::TakesThemAlong() const { return UsedModems().count(device_id_) == 1; }

bool ModemLink::TakesBytes() const { return connected_ && Device() && waiting_ <= kEnough; }

bool ModemLink::Send(std::string_view bytes) {
  if (!TakesBytes() || !Device()->Send(bytes)) return false;
  waiting_ += bytes.size();
  return true;
}

std::string ModemLink::Receive() { return Device() ? Device()->Receive() : std::string(); }

}  // namespace quorvex
