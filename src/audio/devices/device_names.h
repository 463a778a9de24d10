#pragma once

#include <map>
#include <string>
#include <vector>

#include "audio/devices/sound_system.h"

namespace quorvex {

class Profile;

/// The settings know a device by its place in the system's list, and that changes with every plug.
/// So the computer's profile keeps the names of those that the user has chosen.
using DeviceNames = std::map<int, std::string>;

enum class DeviceKind { kMicrophone, kLoudspeaker };
DeviceNames ReadDeviceNames(const Profile& profile, DeviceKind kind);

/// The row of the device that a setting means. A number below 0 is the default device, whose row is
/// -1; one beyond the list is the last device.
int FindDevice(const std::vector<SoundDevice>& devices, int number, const DeviceNames& names);
/// The name by which the system knows that device; empty for the default one.
std::string DeviceName(const std::vector<SoundDevice>& devices, int number,
                       const DeviceNames& names);

/// The number to keep in the setting when the user chooses this row.
int ChooseDevice(const std::vector<SoundDevice>& devices, int row, DeviceKind kind,
                 Profile& profile);

}  // namespace quorvex
