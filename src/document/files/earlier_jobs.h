#pragma once

#include <filesystem>
#include <vector>

namespace quorvex {

class CEngDoc;

// An earlier job may have left its files where a new one looks for its own. They go into a folder
// "Earlier jobs" beside these, and `BringFilesOfJob` gives them back to their transcript when that
// is opened.

/// Makes room for a new job, whose transcript isn't there yet. Returns the folder where the notes
/// and the sound of an earlier one are now; empty if there is nothing.
std::filesystem::path PutFilesAside(const std::filesystem::path& transcript);
/// Puts aside what a transcript would find as its own, with or without the dictionary.
std::filesystem::path PutAllAside(const std::filesystem::path& transcript, bool with_words = true);
/// Puts aside the dictionary alone, once nobody lists it any more.
void PutWordsAside(const std::filesystem::path& transcript);

bool IsFolderAside(const std::filesystem::path& folder);
/// What has been put aside at a place, as if the texts were there, too.
std::vector<std::filesystem::path> ListPutAside(const std::filesystem::path& place);
/// Where a file is by now that made room, if it may be this transcript's. Empty if nowhere.
std::filesystem::path FindAmongEarlierJobs(const std::filesystem::path& file,
                                           const CEngDoc& document);

}  // namespace quorvex
