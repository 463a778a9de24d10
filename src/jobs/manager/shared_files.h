#pragma once

#include <filesystem>
#include <vector>

namespace quorvex {

// The file manager lists every file of a folder as one of a job. Some belong to more than that.

/// Takes the files out that the present user needs for all jobs: dictionaries, word lists and
/// settings. Says which those are.
void KeepUsersFiles(std::vector<std::filesystem::path>& files);
/// The same for dictionaries that are listed by a transcript which isn't among the files.
void KeepListedDictionaries(std::vector<std::filesystem::path>& files);

}  // namespace quorvex
