#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "document/eng_doc.h"
#include "document/model/name_places.h"

namespace quorvex {

/// Registers a speaker, or gives a known one another name. Without a master name the speaker is
/// looked for by the name that the transcript shows.
void UpdateSpeaker(CEngDoc& document, std::u16string_view master, std::u16string_view current);

// Dictionaries go on writing "{S:NAME}" when a speaker has another name. Whom it means then:
// - "{S:ATTORNEY 1}", the first name of a speaker, means whoever has his place in the list. So does
//   the job's own name for the same strokes.
// - A name that he was given later means him once an entry has written him with it. If he turns out
//   to be called otherwise (the whole transcript is changed), the entry follows. If somebody else
//   takes his place from some stroke on, it goes on meaning him, and he has a row of his own.
// - Any other name means itself, whoever was called so once. So it is the father's when the son was
//   MR. SMITH until he came.
// - Who is inserted into the list with a name has it, whatever it has meant before. Who is only
//   typed for a paragraph doesn't take the first name of a place.
// The list of speakers knows these names, and whoever renames a speaker does it here.

/// All names that dictionaries have for a speaker; his master name is the first.
std::vector<std::string> GetEntryNames(const SpeakerEntry& speaker);
/// The same, or for whoever has had no other name, his own.
std::vector<std::string> GetKnownNames(const SpeakerEntry& speaker);
void AddEntryName(SpeakerEntry& speaker, const std::string& name);
/// The place in the list of the speaker whom "{S:NAME}" means; -1 if it means itself.
int FindSpeakerOfEntry(const CEngDoc& document, std::string_view name);
/// To be called before an entry is written: its names belong to those who are called so.
void KeepWrittenNames(CEngDoc& document, std::string_view text);
/// The name that the transcript shows for "{S:NAME}".
std::string GetShownName(const CEngDoc& document, std::string_view name);
/// All names that it shows for "{S:NAME}", here or there.
std::set<std::string> ListShownNames(const CEngDoc& document, std::string_view name);
/// Replaces the names in an entry's commands by those: "{S:Q}" becomes "{S:MR. SMITH}".
void ReplaceSpeakerLabels(const CEngDoc& document, std::string& text);
/// The same for a stroke that the transcript has: with the names that hold there.
void ReplaceSpeakerLabelsAt(const CEngDoc& document, const ParagraphUnit& stroke,
                            std::string& text);

/// Whoever is called `old_name` has another name behind that many strokes of the transcript, and in
/// words that still wait to be written. Labels that are written stay as they are: see
/// `RenameInLabel`.
void RenameSpeaker(CEngDoc& document, const std::string& old_name, const std::string& new_name,
                   int strokes);
/// The same without the waiting words. Of several speakers with that name only the one in this row
/// is renamed; -1 for all of them. True if somebody is called otherwise now.
bool RenameInSpeakerList(CEngDoc& document, const std::string& old_name,
                         const std::string& new_name, int strokes, int row = -1);
/// Whoever has the old name was somebody else in these strokes. He keeps it.
void CorrectSpeakerList(CEngDoc& document, const std::string& old_name, const std::string& new_name,
                        StrokeStretch stretch);
/// Undoes a renaming. `before` was the list; who had the new name then, or has another since, keeps
/// it.
void TakeBackRenaming(CEngDoc& document, const std::vector<SpeakerEntry>& before,
                      const std::string& new_name);
/// The people of a list in the places that they have in another one, for lists that were changed
/// meanwhile. Who is missing has an empty entry.
std::vector<SpeakerEntry> PlaceAsIn(const std::vector<SpeakerEntry>& places,
                                    const std::vector<SpeakerEntry>& speakers);
/// Lets names from another transcript have the letters in labels that they have there.
void TakeSpellings(CEngDoc& document, const TranscriptHeader& earlier);
/// A new transcript has the speakers of the one that it replaces, at first with the names that they
/// had at its beginning.
void TakeSpeakers(CEngDoc& document, const TranscriptHeader& replaced);
/// To be called for the name in a new entry: it means who is called so now, even if somebody else
/// was before. Of two with that name it's the one whom `general` means, the name that the main
/// dictionary has for the same strokes.
void UseNameInEntries(CEngDoc& document, const std::string& name, const std::string& general);
/// The same for who has just been put into this row of the list. With `only_own`, "{S:THE WITNESS}"
/// goes on meaning whoever has that place.
void UseNameOfRow(CEngDoc& document, int row, bool only_own);

/// Puts one name in the place of another in a label, in capitals and as by-lines write it. Only
/// whole names count: MR. LEE is neither MR. LEEDS nor MR. LEE JONES.
std::u16string RenameInLabel(std::u16string_view label, std::u16string_view old_name,
                             std::u16string_view new_name);
/// The speaker whom a by-line names, as the transcript shows him now; empty if there is none. The
/// longest name counts: "MR. SMITHERS" holds "MR. SMITH".
std::string FindSpeakerInByLine(const CEngDoc& document, std::u16string_view by_line);

/// A name from the list of speakers, with the letters that it has in labels: the list is in the
/// code page and has a "?" for others. If more than one label fits, the listed form is returned.
std::u16string NameInLabels(const CEngDoc& document, const std::string& name);
/// Does the same for all speakers' names within a label such as "BY MR. SMITH:".
std::u16string WithNamesOfLabels(const CEngDoc& document, std::string_view label);
/// Adds a label for a name with letters that the code page lacks, so that NameInLabels can find its
/// spelling.
void KeepNameForLabels(CEngDoc& document, const std::u16string& name);

/// The group of the first speaker whose name occurs in the text, in whatever letter case; else 0.
int FindSpeakerGroupInText(const CEngDoc& document, std::u16string_view text);
/// The group of the first speaker with exactly this name; 0 if there is none.
int GetSpeakerGroup(const CEngDoc& document, std::u16string_view name);

}  // namespace quorvex
