#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

#include "core/prompts.h"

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

/// The exhibits of transcripts among the files, and the recordings and notes in which they have
/// their sound and their strokes, as far as these aren't among them: a separated volume has those
/// of its job. Beside the text they are found on other computers, too.
std::vector<std::filesystem::path> FindFilesOfOthers(
    const std::vector<std::filesystem::path>& files);
/// Those that the user wants to go along, without the types in `excluded`. Recordings and notes
/// also hold the rest of their jobs.
std::vector<std::filesystem::path> AskForFilesOfOthers(
    const std::vector<std::filesystem::path>& files, Buttons buttons,
    std::string_view excluded = {});

}  // namespace quorvex
