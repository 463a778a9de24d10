#pragma once

#include <filesystem>
#include <vector>

#include "document/job/job_dictionaries.h"
#include "document/model/transcript_header.h"

namespace quorvex {

// The list of a job's dictionaries as the user edits it.

using DictionaryList = std::vector<JobDictionaryRef>;

/// The job's own dictionary and eight more.
inline constexpr int kDictionaryPlaces = 9;

/// Whether the file has the name of the user's main dictionary.
bool IsMainDictionaryName(const std::filesystem::path& file);

/// Puts the file into the first free place, unless it is listed. Returns its place.
int AddDictionary(DictionaryList& list, const std::filesystem::path& file);
/// Puts the file into this place. Does nothing if it is in the list already.
void PutDictionary(DictionaryList& list, int place, const std::filesystem::path& file);
/// Exchanges two dictionaries. Both names still lead to the same files afterwards.
void SwapDictionaries(DictionaryList& list, int one, int other);

}  // namespace quorvex
