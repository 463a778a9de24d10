#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

// A job's files have its name, and lie beside its text or in the folder of its case among those of
// their type. What lies there before a job begins, or is named after a job that is still there,
// belongs to another one: that holds for notes, sound and dictionaries alike.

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

/// Whether a transcript lies in the folder for jobs itself, and not in that of a case or elsewhere.
bool IsAmongJobs(const std::filesystem::path& transcript);

/// Whether it lies there or in the folder of a case.
bool IsJob(const std::filesystem::path& transcript);

/// The name that the folder of a case has among the jobs. Empty for that of all jobs, and for
/// folders elsewhere.
std::filesystem::path GetCaseOf(const std::filesystem::path& folder);

/// The folders within another one, down to a few levels, that hold files of this type.
std::vector<std::filesystem::path> ListFoldersWith(std::string_view type,
                                                   const std::filesystem::path& within);
/// Folders within the job folder that hold transcripts, as for a case each.
std::vector<std::filesystem::path> ListFoldersOfCases();
/// The transcripts of all jobs, whatever case they are of.
std::vector<std::filesystem::path> ListJobs();
/// Those with this time of creation: a transcript and its copies.
std::vector<std::filesystem::path> FindJobsCreatedAt(const std::u16string& created);

/// The folder for files of one type that belong to a transcript, or are made from it. Those of a
/// case have a folder of the same name there, since two cases often give their texts one name. A
/// text from elsewhere has them beside it if another job has its name.
std::filesystem::path GetFolderFor(const std::filesystem::path& transcript, std::string_view name);

/// Where a job's file of a type is that users may keep in a folder of its own. That of a job which
/// lies elsewhere is beside it when it was moved or copied there.
std::filesystem::path FindFileOfJob(const std::filesystem::path& transcript,
                                    std::string_view folder, std::string_view ending);

/// Where a file is that a transcript names: an exhibit, a picture or a sound. "{JOB}exhibits\a.pdf"
/// is in one of the user's folders, "a.pdf" beside the text. What lay beside or below a text goes
/// with it to other computers, and a text that was copied has its own there: the one that it names
/// is another job's.
std::filesystem::path FindNamedFile(const std::filesystem::path& transcript, std::string_view name);

/// Where a job's notes are, unless the user has chosen another file.
std::filesystem::path GetNotesOfJob(const std::filesystem::path& transcript);

/// The same for a job that may be new: notes that are there already are another's. In the folders
/// of the jobs they make room for the new ones (`PutFilesAside`).
std::filesystem::path FindPlaceForNotes(const std::filesystem::path& transcript);

/// Where the text of notes is, or of a file that users may keep in another folder.
std::filesystem::path GetTranscriptOf(const std::filesystem::path& notes,
                                      std::string_view folder = "NOT");
/// Where it belongs if there is none yet: that of notes from elsewhere among the jobs.
std::filesystem::path FindPlaceForText(const std::filesystem::path& notes);

/// Whether a job in the folder for jobs has the name of one that lies elsewhere. What has that name
/// in the folders for all jobs belongs to the first one.
bool HasNamesake(const std::filesystem::path& transcript);
/// Whether that is another job, or one whose text lies elsewhere, too, has its notes there. A copy
/// that comes back by mail has the sound and the words of its own job.
bool HasNameOfAnother(const std::filesystem::path& transcript);

/// The job after which a transcript's first dictionary was named, if that is another one: the
/// transcript bore that name, or its folder did, or it began as a copy.
std::filesystem::path FindFormerPlace(const std::filesystem::path& transcript,
                                      std::string_view dictionary);
/// Whether that one is still there, and the two are different jobs. Each has its own words, though
/// one began as a copy of the other. A copy outside of the jobs has those of its own job.
bool IsNamedAfterAnother(const std::filesystem::path& transcript, std::string_view dictionary);

/// The files of a type that belong to a job by their names, in one folder.
std::vector<std::filesystem::path> FindFilesOfJob(const std::filesystem::path& folder,
                                                  const std::filesystem::path& transcript,
                                                  std::string_view type);

/// The notes, recordings and dictionaries of a job that lie in folders of their own. They are found
/// by the job's name, so they have to be renamed together with it.
std::vector<std::filesystem::path> FindDistantFiles(const std::filesystem::path& transcript);

}  // namespace quorvex
