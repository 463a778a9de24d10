#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

class CEngDoc;

/// Where the header of a transcript names another job's recording: that of a separated volume or an
/// excerpt, and the same once the transcript has gone on with a recording of its own.
inline constexpr std::u16string_view kOthersRecording = u"WAV";
inline constexpr std::u16string_view kEarlierRecording = u"WAVBEFORE";

/// Brings the notes and recordings of a job to where it looks for them, and those of a case with
/// its dictionary. They lie elsewhere when the transcript or the folder of its case was renamed
/// where folders are shown, when another job has begun under its name since, and when an earlier
/// version kept them together with those of all jobs.
/// A case that begins as a copy of another one gets a copy of its dictionary, and names that one's
/// recording for what was said until then; a copy under another name gets the dictionary.
void BringFilesOfJob(CEngDoc& document);

/// The jobs with this time of creation, wherever they lie: a transcript and its copies.
std::vector<std::filesystem::path> FindJobsCreatedAt(const std::u16string& created);

/// The job to which a transcript's first dictionary belongs by its name, though the transcript
/// never chose another's: it was copied from that job, or had this name itself before that job
/// began. Empty for its own dictionary, and for one that the user has chosen. A copy outside of the
/// jobs has the words of its own job, as on its way back from a scopist.
std::filesystem::path FindOtherOwner(const std::filesystem::path& transcript,
                                     std::string_view dictionary);
/// The name under which a transcript lists its own dictionary.
std::string NameOwnDictionary(const std::filesystem::path& transcript);

/// Makes room for a new job: what an earlier one of its name has written and recorded there goes to
/// a folder of its own, which is returned. Its transcript gets it back when that is opened. Empty
/// if there is nothing.
std::filesystem::path PutFilesAside(const std::filesystem::path& transcript);
/// Where a file is by now that made room there, if it may be this transcript's. Empty if nowhere.
std::filesystem::path FindAmongEarlierJobs(const std::filesystem::path& file,
                                           const CEngDoc& document);

/// Whether notes that lie with those of all jobs may be those of this transcript of a case, as
/// earlier versions had it.
bool MayHaveFilesAmongJobs(const std::filesystem::path& transcript);

}  // namespace quorvex
