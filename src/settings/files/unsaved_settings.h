#pragma once

#include <filesystem>

#include "settings/files/settings_file.h"

namespace quorvex {

class CUserSet;

// Keeps changed settings in a file beside the user file until they are saved, so that whoever opens
// the user after a crash has them again. Passwords aren't written there.

void KeepUnsavedSettings(const CUserSet& user);
void DropUnsavedSettings(const std::filesystem::path& user_file);
/// Replaces `file` by the settings that a crash has left unsaved, unless the user file was changed
/// since.
void TakeUnsavedSettings(const std::filesystem::path& user_file, SettingsFile& file);

}  // namespace quorvex
