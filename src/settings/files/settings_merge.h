#pragma once

#include <vector>

#include "settings/files/settings_file.h"

namespace quorvex {

/// Merges the settings of two running copies of the program, both of which began with `before`:
/// what `mine` has changed since replaces that in `theirs`. A list counts as one value, however
/// many lines it has.
std::vector<SettingsFile::Line> MergeSettings(const std::vector<SettingsFile::Line>& before,
                                              const std::vector<SettingsFile::Line>& mine,
                                              const std::vector<SettingsFile::Line>& theirs);

}  // namespace quorvex
