#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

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
// The list of speakers knows these names; see `document/model/speakers.h` for renaming.

/// All names that dictionaries have for a speaker; his master name is the first.
std::vector<std::string> GetEntryNames(const SpeakerEntry& speaker);
/// The same, or for whoever has had no other name, his own.
std::vector<std::string> GetKnownNames(const SpeakerEntry& speaker);
void AddEntryName(SpeakerEntry& speaker, const std::string& name);
/// Whether one of the names is this one.
bool HasName(const std::vector<std::string>& names, std::string_view name);
/// The speaker who is meant by the name in an entry; null if nobody has had another name yet.
const SpeakerEntry* FindByEntryName(const std::vector<SpeakerEntry>& speakers,
                                    std::string_view name);
/// Entries with the first name of a speaker mean him, and not who is given the same one later.
void KeepFirstName(std::vector<SpeakerEntry>& speakers, const std::string& name);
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

/// To be called for the name in a new entry: it means who is called so now, even if somebody else
/// was before. Of two with that name it's the one whom `general` means, the name that the main
/// dictionary has for the same strokes.
void UseNameInEntries(CEngDoc& document, const std::string& name, const std::string& general);
/// The same for who has just been put into this row of the list. With `only_own`, "{S:THE WITNESS}"
/// goes on meaning whoever has that place.
void UseNameOfRow(CEngDoc& document, int row, bool only_own);

}  // namespace quorvex
