#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

namespace quorvex {

/// The endings that a job's files have behind the job's name.
inline constexpr std::string_view kJobFileEndings[] = {
    ".qvx", ".not", ".dix",    ".wav",   ".txt",   ".bak",   ".cor",   ".dra",   ".mod",   ".cic",
    ".law", ".htm", "_AB.dix", "_2.wav", "_3.wav", "_4.wav", "_5.wav", "_6.wav", "_7.wav", "_8.wav",
};

/// Types of files that users may keep in other folders than the transcripts.
struct FolderApart {
  std::string_view type;
  std::string_view name;  ///< name of the folder, as in the list of folders
};
inline constexpr FolderApart kFoldersApart[] = {
    {".not", "NOT"}, {".wav", "WAVREC"}, {".dix", "DIXJOB"}, {".dra", "VOICE"}};

/// Where a job's notes are, unless the user has chosen another file: in the folder for notes. But
/// those of a job that lies elsewhere are beside it when it was moved or copied there, when a job
/// among the others has its name, or when the user has no folder for notes.
std::filesystem::path GetNotesOfJob(const std::filesystem::path& transcript);

/// The same for a job that may be new. Whoever keeps a folder for each case may give the same name
/// to the texts of two: the notes of the second one belong beside its text, and are its own as soon
/// as they are there.
std::filesystem::path FindPlaceForNotes(const std::filesystem::path& transcript);

/// Where the text of notes belongs that somebody wants translated: among the jobs, or beside them
/// if they lie in the folder of a case.
std::filesystem::path FindPlaceForText(const std::filesystem::path& notes);

/// Whether a job in the folder for jobs has the same name as this one, which lies elsewhere.
bool HasNamesake(const std::filesystem::path& transcript);

/// The notes, recordings and dictionaries of a job that lie in folders of their own. They are found
/// by the job's name, so they have to be renamed together with it.
std::vector<std::filesystem::path> FindDistantFiles(const std::filesystem::path& transcript);

}  // namespace quorvex
