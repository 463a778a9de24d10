#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "core/prompts.h"
#include "jobs/files/file_engine.h"
#include "jobs/files/file_use.h"

namespace quorvex {

// The files that these functions get come from one folder, and those of a job follow each other.

/// The setting "DelWarnLevel".
enum DeleteWarning { kWarnNever = 0, kWarnOnce = 1, kWarnForEachJob = 2, kWarnForEachFile = 3 };

/// Deletes files when the user agrees. All questions come first, so Cancel deletes nothing; false
/// then. A job of which nothing would stay goes with what it has in other folders: a new job of its
/// name would own that.
bool DeleteJobFiles(std::vector<std::filesystem::path> files, int warning, FileReleaser& release,
                    Buttons buttons = Buttons::kYesNoCancel);

/// Asks for a name for each job and returns a file of the first one under its new name. Where that
/// ends half-way, every file has its old name again, and there is none.
std::filesystem::path RenameJobFiles(std::vector<std::filesystem::path> files,
                                     FileReleaser& release);

/// To be called for a transcript that was renamed or copied. It lists its own dictionary by the
/// job's name, and under another name would go on with the old one, which belongs to another job or
/// soon will. `has_copy`: its dictionary was copied with it, and the old one is still there.
void ListOwnDictionary(const FileTransfer& file, bool has_copy);

/// Asks until the answer can be the name of a file. False for Cancel and for an empty one.
bool AskForFileTitle(std::string& title);

}  // namespace quorvex
