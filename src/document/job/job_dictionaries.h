#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "dictionary/dix_doc.h"
#include "document/eng_doc.h"

namespace quorvex {

// The dictionaries that belong to a job. They are listed in the transcript's header, opened when
// first needed and searched before the reader's main dictionary.

enum JobDictionaryFlags : unsigned {
  kWithoutSearch = 1,  ///< the path where the file belongs; opening makes one that is nowhere
  kOnlyInUse = 2,
  kOnlyLoaded = 4,
};

/// Where dictionaries without a folder are looked for first. Those of the first place, which are a
/// job's own, may be kept apart.
std::filesystem::path GetDictionaryFolder(int place);

/// The file of a listed dictionary; empty when there is none.
std::filesystem::path GetJobDictionaryPath(CEngDoc& document, int index, unsigned flags);
/// None when there is no file, or a flag is against it.
CDixDoc* OpenJobDictionary(CEngDoc& document, int index, unsigned flags);
/// By its name, in whatever letter case, without folder and extension.
CDixDoc* FindJobDictionary(CEngDoc& document, std::u16string_view name, unsigned flags);
bool HasJobDictionary(const CEngDoc& document, std::u16string_view name);

/// Saves and closes those that are open.
void CloseJobDictionaries(CEngDoc& document);
/// The same, then opens whatever the list names now.
void ReopenJobDictionaries(CEngDoc& document);

/// Names the dictionary that a translation keeps for itself, which is searched before all others.
void SetSessionDictionary(CEngDoc& document, CDixDoc* dictionary);

/// Abbreviations at the end of typed text: the answer of the first dictionary that has one.
int LookupDictionaries(CEngDoc& document, DixEntry& entry, std::string& typed);

/// Exact lookup. True as soon as a dictionary has given the entry a text. kOnlyInUse follows
/// redirections; other flags go to CDixDoc::Lookup as they are.
bool SearchDictionaries(CEngDoc& document, DixEntry& entry, unsigned flags,
                        bool* composed = nullptr);

struct BestTranslation {
  int strokes = 0;        ///< of the key that the entry covers
  bool longer = false;    ///< entries go on after the whole key
  bool composed = false;  ///< by the one-stroke rules
};
/// The longest entry that the key of `entry` begins with, in the dictionaries that are open.
/// `committing` counts the use. `main_strokes` is what the main dictionary covers.
BestTranslation FindBestTranslation(CEngDoc& document, DixEntry& entry, bool committing,
                                    int main_strokes);

/// Writes the transcript's speakers into the first dictionary, as "=MASTER" to "NAME,group".
void AddSpeakersToJobDictionary(CEngDoc& document);

}  // namespace quorvex
