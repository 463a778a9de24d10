#pragma once

#include <filesystem>

#include "settings/files/settings_file.h"

namespace quorvex {

class CUserSet;

// Settings lie beside the user file from their change until they are saved, so that whoever opens
// the user after a crash has them again. Passwords stay out of there.

void KeepUnsavedSettings(const CUserSet& user);
void DropUnsavedSettings(const std::filesystem::path& user_file);
/// Puts what a crash has left in the place of `file`, unless the user file was changed since.
void TakeUnsavedSettings(const std::filesystem::path& user_file, SettingsFile& file);

}  // namespace quorvex
