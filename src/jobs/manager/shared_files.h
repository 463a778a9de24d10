#pragma once

#include <filesystem>
#include <vector>

namespace quorvex {

// The file manager lists every file of a folder as one of a job. Some belong to more than that.

/// Takes the files out that users need for all jobs: dictionaries and word lists, and the settings
/// of the present one. Says which those are.
void KeepUsersFiles(std::vector<std::filesystem::path>& files);
/// Takes out dictionaries in the same way that are listed by a transcript which isn't among the
/// files, or that new jobs get.
void KeepListedDictionaries(std::vector<std::filesystem::path>& files);

/// The same for the notes and recordings of jobs whose texts are among the files, if a separated
/// volume, an excerpt or another part stays that has its strokes or its sound there.
void KeepNotesAndSound(std::vector<std::filesystem::path>& files);

/// The recordings in which transcripts among the files have their sound, and which aren't among
/// them, as those of a separated volume. Beside the text they are found on other computers, too.
std::vector<std::filesystem::path> FindSoundOfOthers(
    const std::vector<std::filesystem::path>& files);

}  // namespace quorvex
