#include "audio/devices/device_names.h"

#include <algorithm>

#include "settings/files/profile.h"

namespace quorvex {
namespace {

constexpr int kMostNumbers = 100;

const char* SectionOf(DeviceKind kind) {
  return kind == DeviceKind::kMicrophone ? "Microphones" : "Loudspeakers";
}

}  // namespace

DeviceNames ReadDeviceNames(const Profile& profile, DeviceKind kind) {
  DeviceNames names;
  for (int number = 0; number < kMostNumbers; ++number) {
    std::string name = profile.ReadText(SectionOf(kind), std::to_string(number));
    if (!name.empty()) names[number] = std::move(name);
  }
  return names;
}

int FindDevice(const std::vector<SoundDevice>& devices, int number, const DeviceNames& names) {
  if (number < 0 || devices.empty()) return -1;
  const auto known = names.find(number);
  const auto found = known == names.end()
                         ? devices.end()
                         : std::ranges::find(devices, known->second, &SoundDevice::name);
  if (found != devices.end()) return static_cast<int>(found - devices.begin());
  return std::min(number, static_cast<int>(devices.size()) - 1);
}

std::string DeviceName(const std::vector<SoundDevice>& devices, int number,
                       const DeviceNames& names) {
  const int row = FindDevice(devices, number, names);
  return row < 0 ? std::string() : devices[row].name;
}

int ChooseDevice(const std::vector<SoundDevice>& devices, int row, DeviceKind kind,
                 Profile& profile) {
  if (row < 0 || row >= std::ssize(devices)) return -1;
  const std::string& name = devices[row].name;
  const DeviceNames names = ReadDeviceNames(profile, kind);
  for (const auto& [number, known] : names) {
    if (known == name) return number;
  }
  int number = row;
  while (names.contains(number)) ++number;
  // If the name can't be written, the number still finds the device by its place in the list.
  static_cast<void>(profile.WriteText(SectionOf(kind), std::to_string(number), name));
  return number;
}

}  // namespace quorvex
