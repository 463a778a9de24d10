#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

#include "settings/user_set.h"

namespace quorvex {

// Where backups go, and which of the user's files they are made of.

/// In the order in which the wizards offer them.
enum class BackupPlace { kFloppy, kBackupFolder, kAuxiliary, kBrowse };

/// The folder of a place. For kBrowse, it is the one where browsing begins.
std::filesystem::path GetBackupFolder(BackupPlace place);

/// The place that is offered first: the floppy drive only where there is one, and not the folder of
/// the writer's card, which stands in for it.
BackupPlace GetUsualPlace();

std::filesystem::path GetMainDictionaryPath(CUserSet& user);
/// Whether the file is the main dictionary of the present user. A job's dictionary elsewhere may
/// have the same name.
bool IsMainDictionary(const std::filesystem::path& file);
/// The user's own words, and those that he has struck from the spelling dictionary.
std::vector<std::filesystem::path> GetWordListPaths(CUserSet& user);
bool IsPresentUsersFile(const std::filesystem::path& file);

/// The main dictionary and the word lists of the present user and of those whose settings are
/// given: without them the settings are of no use on another computer.
std::vector<std::filesystem::path> ListMainDictionaryFiles(
    const std::vector<std::filesystem::path>& users = {});
/// The dictionaries that a user's new jobs list besides their own, where he looks for them.
std::vector<std::filesystem::path> GetListedDictionaryPaths(CUserSet& user);
/// Whether the present user has this dictionary for all jobs.
bool IsDictionaryOfAllJobs(const std::filesystem::path& file);
/// Those of the users whose settings are given, as far as they are there.
std::vector<std::filesystem::path> ListListedDictionaries(
    const std::vector<std::filesystem::path>& users);
std::vector<std::filesystem::path> ListUserSettingsFiles();
/// The name of the folder in which a work file of this type belongs.
std::string_view GetWorkFolder(const std::filesystem::path& file);
/// What is in the job folder, with the files of jobs that are kept apart, but for the main
/// dictionary and the journals of dictionaries.
std::vector<std::filesystem::path> ListWorkFiles();
/// All files of a folder but the hidden ones: locks, change logs and halves of files that are being
/// written, or were when the program was stopped.
std::vector<std::filesystem::path> ListFinishedFiles(const std::filesystem::path& folder);

}  // namespace quorvex
