#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace quorvex {

class CEngDoc;

/// Brings the notes and recordings of a job to where it looks for them, and those of a case with
/// its dictionary. They lie elsewhere when the transcript or the folder of its case was renamed
/// where folders are shown, when another job has begun under its name since, and when an earlier
/// version kept them together with those of all jobs.
/// A case that begins as a copy of another one gets a copy of its dictionary, and names that one's
/// recording for what was said until then; a copy under another name gets the dictionary.
void BringFilesOfJob(CEngDoc& document);

/// The job to which a transcript's first dictionary belongs by its name, though the transcript
/// never chose another's: it was copied from that job, or had this name itself before that job
/// began. Empty for its own dictionary, and for one that the user has chosen. A copy outside of the
/// jobs has the words of its own job, as on its way back from a scopist.
std::filesystem::path FindOtherOwner(const std::filesystem::path& transcript,
                                     std::string_view dictionary);
/// The name under which a transcript lists its own dictionary.
std::string NameOwnDictionary(const std::filesystem::path& transcript);

/// Gives a transcript a dictionary of its own with the words that it has had under another job's
/// name until now.
void TakeOwnDictionary(CEngDoc& document);
/// Separated volumes have the words of their job under its name, also when that was deleted or
/// renamed. Gives each its own dictionary before a new job gets the name.
void LeaveWordsToVolumes(const std::filesystem::path& job);

/// Whether notes that lie with those of all jobs may be those of this transcript of a case, as
/// earlier versions had it.
bool MayHaveFilesAmongJobs(const std::filesystem::path& transcript);

}  // namespace quorvex
