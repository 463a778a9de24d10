#pragma once

#include "settings/files/profile.h"

namespace quorvex {

/// What has to be known before any stored path or text is read, and so is no user's setting. What
/// the profile doesn't name stays as it is.
///
///   [User Info]
///   CodePage=1251
///   [Drives]
///   A=/media/mary/WRITER
void ApplyMachineSettings(const Profile& profile);

}  // namespace quorvex
