#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "document/eng_doc.h"
#include "document/model/name_places.h"

namespace quorvex {

/// Puts a speaker into another row, which keeps its shortcut, colour and place on the seating
/// chart.
void CopyPerson(const SpeakerEntry& from, SpeakerEntry& to);

/// Registers a speaker, or gives a known one another name. Without a master name the speaker is
/// looked for by the name that the transcript shows.
void UpdateSpeaker(CEngDoc& document, std::u16string_view master, std::u16string_view current);

/// To be called when the list of speakers was changed: the job's dictionary and others who share
/// the transcript get it.
void KeepSpeakers(CEngDoc& document);

/// Whoever is called `old_name` has another name behind that many strokes of the transcript, and in
/// words that still wait to be written. Labels that are written stay as they are: see
/// `RenameInLabel`.
void RenameSpeaker(CEngDoc& document, const std::string& old_name, const std::string& new_name,
                   int strokes);
/// Lets live text have that name, also if it only goes on in another session: that takes over what
/// the last one knew.
void RenameInLiveText(CEngDoc& document, const std::string& old_name, const std::string& new_name);
/// Who was renamed since the last session ended, from which name to which.
std::vector<std::pair<std::string, std::string>> ListRenamedSince(const CEngDoc& document);
/// The same without the waiting words. Of several speakers with that name only the one in this row
/// is renamed; -1 for all of them. True if somebody is called otherwise now.
bool RenameInSpeakerList(CEngDoc& document, const std::string& old_name,
                         const std::string& new_name, int strokes, int row = -1);
/// Whoever has the old name was somebody else in these strokes. He keeps it.
void CorrectSpeakerList(CEngDoc& document, const std::string& old_name, const std::string& new_name,
                        StrokeStretch stretch);
/// Lets those who were added to a list since it was `before` stand where they stand in the others,
/// whose shortcuts the user knows. Where somebody else does, they take a free row.
void PlaceAdded(std::vector<SpeakerEntry>& speakers, const std::vector<SpeakerEntry>& before,
                const std::vector<std::vector<SpeakerEntry>>& others);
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

}  // namespace quorvex
