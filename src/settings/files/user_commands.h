#pragma once

#include <filesystem>
#include <string_view>

namespace quorvex {

class CUserSet;

// Commands for user files and folders. They ask the user and report failures themselves; false
// means that nothing has changed.

/// Asks for a name and saves the user under it. Another user's file is only replaced after a
/// question.
bool SaveUserUnderAskedName(CUserSet& user);
/// Saves the present user and loads another. When saving fails, the present one stays. Without a
/// file the user chooses one.
bool LoadOtherUser(CUserSet& user, const std::filesystem::path& file = {});
bool CreateOtherUser(CUserSet& user);
/// Goes back to the settings that the user's file holds.
bool RevertUser(CUserSet& user);
/// Imports a portable file (".set") or a user file of the previous format.
bool ImportSettings(CUserSet& user, const std::filesystem::path& file);

/// Gives a named folder another place. No file is moved, so jobs, backups, the main dictionary and
/// the personal word list go on being looked for where they are, unless the new place has them too.
void RelocateFolder(CUserSet& user, std::string_view name, const std::filesystem::path& folder);

}  // namespace quorvex
