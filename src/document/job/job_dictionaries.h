#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "dictionary/dix_doc.h"
#include "document/eng_doc.h"

namespace quorvex {

// The dictionaries that belong to a job. They are listed in the transcript's header, opened when
// first needed and searched before the reader's main dictionary.

enum JobDictionaryFlags : unsigned {
  kWithoutSearch = 1,  ///< where the file belongs, even if it is elsewhere or missing
  kOnlyInUse = 2,
  kOnlyLoaded = 4,
};

/// The folder where a dictionary without a folder in its name is looked for first. `place` is its
/// index in the list: those at 0 belong to the job itself and may be kept in another folder than
/// the rest.
std::filesystem::path GetDictionaryFolder(int place);

/// The file of a dictionary that a transcript lists at this index; empty when there is none.
std::filesystem::path FindDictionaryFile(const std::filesystem::path& transcript, int index,
                                         const std::string& name);
/// The file of the dictionary at this index; empty when there is none.
std::filesystem::path GetJobDictionaryPath(CEngDoc& document, int index, unsigned flags);
/// Opens the dictionary at this index. Null when it has no file, or when the flags exclude it.
CDixDoc* OpenJobDictionary(CEngDoc& document, int index, unsigned flags);
/// Opens a dictionary by its name, without folder and extension and in any letter case.
CDixDoc* FindJobDictionary(CEngDoc& document, std::u16string_view name, unsigned flags);
bool HasJobDictionary(const CEngDoc& document, std::u16string_view name);

/// Saves and closes the job's dictionaries that are open.
void CloseJobDictionaries(CEngDoc& document);
/// Does the same, then opens all that the list names now.
void ReopenJobDictionaries(CEngDoc& document);

/// Sets the dictionary of a running translation, which is searched before the job's.
void SetSessionDictionary(CEngDoc& document, CDixDoc* dictionary);

/// Looks for an abbreviation at the end of typed text; see DixEntryStore::MatchTextKeys. The result
/// is that of the first dictionary that has one.
int LookupDictionaries(CEngDoc& document, DixEntry& entry, std::string& typed);

/// Looks an exact key up in one dictionary after the other, until one has a text for it. With
/// kOnlyInUse redirections are followed. All flags are also passed to CDixDoc::Lookup.
bool SearchDictionaries(CEngDoc& document, DixEntry& entry, unsigned flags,
                        bool* composed = nullptr);

/// The dictionaries that strokes ask before this one, in their order. None when they don't ask it
/// at all, since it's neither `main` nor one of the job's.
std::vector<CDixDoc*> FindDictionariesBefore(CEngDoc& document, const CDixDoc& dictionary,
                                             const CDixDoc* main);

/// Replaces a redirection that leads out of its own dictionary by the text of the entry that it
/// names, in one of the job or in `main`. No text is left when none has it.
void FollowRedirection(CEngDoc& document, DixEntry& entry, CDixDoc* main);

struct BestTranslation {
  int strokes = 0;        ///< how many strokes of the key the entry covers
  bool longer = false;    ///< whether there are entries that begin with the whole key and go on
  bool composed = false;  ///< whether the text was composed by the one-stroke rules
};
/// Finds the longest entry that the key of `entry` begins with, in the job's dictionaries that are
/// open. `committing` counts the entry as used.
BestTranslation FindBestTranslation(CEngDoc& document, DixEntry& entry, bool committing);

/// Stores the transcript's speakers in the first job dictionary: "=MASTER" as the key, "NAME,group"
/// as the text. Earlier names are keys, too.
void AddSpeakersToJobDictionary(CEngDoc& document);

}  // namespace quorvex
