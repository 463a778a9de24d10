#include "writers/modem/tapi_control_center.h"

#include <algorithm>
#include <thread>

#include "core/text/strings.h"
#include "settings/files/profile.h"
#include "string_ids/writers.h"

namespace quorvex {
namespace {

constexpr char kModems[] = "Modems";

std::string KeyOf(int id) { return "Modem" + IntToString(id + 1); }

}  // namespace

CTapiControlCenter& CTapiControlCenter::Get() {
  static CTapiControlCenter center;
  return center;
}

void CTapiControlCenter::EnumerateDevices(const Profile& profile) {
  for (int id = 0; id < kMostModems; ++id) {
    const std::string line = TrimBlanks(profile.ReadText(kModems, KeyOf(id)));
    if (line.empty()) {
      if (devices_.erase(id) > 0) PostNotify(str::kLineDeviceRemoved, id);
    } else if (CTapiDevice* const device = GetDevice(id)) {
      device->SetDeviceConfigText(line);
    } else {
      devices_[id] = std::make_unique<CTapiDevice>(
          id, line, [this](int status, int detail) { PostNotify(status, detail); });
      PostNotify(str::kLineDeviceAdded, id);
    }
  }
}

Result CTapiControlCenter::SetLine(Profile& profile, int id, const std::string& line) {
  Result result = profile.WriteText(kModems, KeyOf(id), line);
  EnumerateDevices(profile);
  return result;
}

int CTapiControlCenter::FindFreeId() const {
  for (int id = 0; id < kMostModems; ++id) {
    if (!devices_.contains(id)) return id;
  }
  return -1;
}

CTapiDevice* CTapiControlCenter::GetDevice(int id) {
  const auto found = devices_.find(id);
  return found == devices_.end() ? nullptr : found->second.get();
}

std::map<int, std::string> CTapiControlCenter::GetDeviceNames() const {
  std::map<int, std::string> names;
  for (const auto& [id, device] : devices_) names[id] = device->name();
  return names;
}

void CTapiControlCenter::PostNotify(int status, int detail) const {
  if (window_) window_(status, detail);
}

void CTapiControlCenter::Pump() {
  for (const auto& [id, device] : devices_) device->Pump();
}

void CTapiControlCenter::Shutdown() {
  using namespace std::chrono_literals;
  for (const auto& [id, device] : devices_) device->HangUp();
  const auto is_idle = [](const auto& line) {
    return line.second->state() == CTapiDevice::State::kIdle;
  };
  const auto end = std::chrono::steady_clock::now() + 5s;
  while (!std::ranges::all_of(devices_, is_idle) && std::chrono::steady_clock::now() < end) {
    std::this_thread::sleep_for(10ms);
    Pump();
  }
  devices_.clear();
}

}  // namespace quorvex
