#pragma once

#include <vector>

#include "settings/files/settings_file.h"
#include "settings/files/settings_parts.h"
#include "settings/user_settings.h"

namespace quorvex {

enum class Reading {
  kWholeUser,  ///< what the file lacks goes to its default
  kReplace,    ///< what it lacks stays as it is
  kMerge,      ///< and so do lines of rule lists that it doesn't replace
};

/// The defaults without what is only chosen for new users.
const UserSettings& SettingsOfMissingKeys();

/// Fills the settings of some parts from a file. The lines that were used count as known from then
/// on; the others are for SettingsFile::Update to keep.
void ReadSettings(SettingsFile& file, PartSet parts, Reading reading, UserSettings& settings,
                  const UserSettings& defaults = SettingsOfMissingKeys());

/// The lines of some parts, each part with its marker in front.
std::vector<SettingsFile::Line> WriteSettings(const UserSettings& settings, PartSet parts);

/// The parts whose markers a file has. The general part has none.
PartSet PartsOf(const SettingsFile& file);

/// What a user file must not hold: logins of outputs and the password of the cloud.
SettingsFile WriteSecrets(const UserSettings& settings);
/// Each output gets back the secrets that belong to its kind and address.
void ReadSecrets(SettingsFile& secrets, UserSettings& settings);

}  // namespace quorvex
