#pragma once

#include <QString>
#include <vector>

#include "audio/devices/device_names.h"

namespace quorvex {

/// The rows of a list of devices: "(default)" first, then each device.
std::vector<QString> DeviceRows(const std::vector<SoundDevice>& devices);

/// Opens the desktop's program for the levels of microphones or loudspeakers.
void OpenMixer(bool for_recording);

}  // namespace quorvex
