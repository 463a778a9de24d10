#pragma once

#include <vector>

#include "settings/files/settings_file.h"
#include "settings/files/settings_parts.h"
#include "settings/user_settings.h"

namespace quorvex {

enum class Reading {
  kWholeUser,  ///< what the file lacks goes to its default
  kReplace,    ///< what the file lacks keeps its value
  kMerge,      ///< as kReplace, and rule lists also keep the lines that the file doesn't replace
};

/// The values that stand for keys which a file lacks: the defaults, without what is only chosen for
/// new users.
const UserSettings& SettingsOfMissingKeys();

/// Fills the settings of some parts from a file. The lines that were used count as known from then
/// on; the others are for SettingsFile::Update to keep.
void ReadSettings(SettingsFile& file, PartSet parts, Reading reading, UserSettings& settings,
                  const UserSettings& defaults = SettingsOfMissingKeys());

/// The lines of some parts, each part with its marker in front.
std::vector<SettingsFile::Line> WriteSettings(const UserSettings& settings, PartSet parts);

/// The parts that a file holds, as their markers say. The general part has no marker and is never
/// named.
PartSet PartsOf(const SettingsFile& file);

/// The secrets, which must not stand in the user file: logins of outputs and the password of the
/// cloud.
SettingsFile WriteSecrets(const UserSettings& settings);
/// Puts the secrets back into the settings. Each output gets those that were stored for its kind
/// and address.
void ReadSecrets(SettingsFile& secrets, UserSettings& settings);

}  // namespace quorvex
