#pragma once

#include "settings/files/profile.h"

namespace quorvex {

struct Installation;

/// Sets the code page and the places of drives from the profile. They must be known before any
/// stored path or text is read, so no user's settings can hold them. What the profile doesn't name
/// stays as it is.
///
///   [User Info]
///   CodePage=1251
///   [Drives]
///   A=/media/mary/WRITER
void ApplyMachineSettings(const Profile& profile);
/// Writes what concerns the whole installation, such as its server.
Result WriteInstallation(const Installation& installation, Profile& profile);

}  // namespace quorvex
