#pragma once

#include <filesystem>
#include <string_view>

namespace quorvex {

class CUserSet;

// What the user does with files and folders of settings. Questions are asked and failures told
// here; false means that nothing has changed.

/// The file of another user is replaced only after a question.
bool SaveUserUnderAskedName(CUserSet& user);
/// The present user is saved first, and stays when that fails. Without a file the user chooses one.
bool LoadOtherUser(CUserSet& user, const std::filesystem::path& file = {});
bool CreateOtherUser(CUserSet& user);
/// Back to what the user's file holds.
bool RevertUser(CUserSet& user);
/// A portable file, or a user file of the previous format.
bool ImportSettings(CUserSet& user, const std::filesystem::path& file);

/// Gives a named folder another place. No file is moved, so jobs, backups, the main dictionary and
/// the personal word list go on being looked for where they are, unless the new place has them too.
void RelocateFolder(CUserSet& user, std::string_view name, const std::filesystem::path& folder);

}  // namespace quorvex
