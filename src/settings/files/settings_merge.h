#pragma once

#include <vector>

#include "settings/files/settings_file.h"

namespace quorvex {

/// Joins the settings of two copies of the program, which had `before` in common: what this one has
/// changed since goes with what the other one has written. A list is one thing, however many lines
/// it has.
std::vector<SettingsFile::Line> MergeSettings(const std::vector<SettingsFile::Line>& before,
                                              const std::vector<SettingsFile::Line>& mine,
                                              const std::vector<SettingsFile::Line>& theirs);

}  // namespace quorvex
