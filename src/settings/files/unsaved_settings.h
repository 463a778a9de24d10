#pragma once

#include <filesystem>
#include <string>

#include "settings/files/settings_file.h"

namespace quorvex {

class CUserSet;

// Keeps changed settings in a file beside the user file until they are saved, so that whoever opens
// the user after a crash has them again. Secrets, such as the addresses and logins of outputs, are
// kept in the same way beside their own file. What belongs to the computer is saved at once.

/// The file that they are kept in.
std::filesystem::path GetUnsavedFile(const std::filesystem::path& user_file);
void KeepUnsavedSettings(CUserSet& user);
void DropUnsavedSettings(const CUserSet& user);
/// Replaces the texts of the two files by what a crash has left unsaved, unless the user file was
/// changed since. `user` has the user file already.
void TakeUnsavedSettings(const CUserSet& user, SettingsFile& file, std::string& secrets);

/// Where the secrets of the user lie.
std::filesystem::path GetSecretsFile(const CUserSet& user);

}  // namespace quorvex
