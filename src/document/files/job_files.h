#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

namespace quorvex {

/// How the names of a job's files go on behind the name of the job.
inline constexpr std::string_view kJobFileEndings[] = {
    ".qvx", ".not", ".dix",    ".wav",   ".txt",   ".bak",   ".cor",   ".dra",   ".mod",   ".cic",
    ".law", ".htm", "_AB.dix", "_2.wav", "_3.wav", "_4.wav", "_5.wav", "_6.wav", "_7.wav", "_8.wav",
};

/// Files of a job that users may keep elsewhere than in the job folder.
struct FolderApart {
  std::string_view type;
  std::string_view name;  ///< of the folder
};
inline constexpr FolderApart kFoldersApart[] = {
    {".not", "NOT"}, {".wav", "WAVREC"}, {".dix", "DIXJOB"}, {".dra", "VOICE"}};

/// Where a job's notes are unless somebody has chosen others.
std::filesystem::path GetNotesOfJob(const std::filesystem::path& transcript);

/// Notes, recordings and dictionaries of a job in the job folder, where users keep these elsewhere.
/// They are looked for by the job's name, so they must always get it too.
std::vector<std::filesystem::path> FindDistantFiles(const std::filesystem::path& transcript);

}  // namespace quorvex
