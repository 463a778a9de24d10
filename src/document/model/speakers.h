#pragma once

#include <string>
#include <string_view>

#include "document/eng_doc.h"

namespace quorvex {

/// Registers a speaker, or gives a known one another name. Without a master name the speaker is
/// looked for by the name that the transcript shows.
void UpdateSpeaker(CEngDoc& document, std::u16string_view master, std::u16string_view current);

/// To be called when somebody has renamed a speaker. His entries still write the old name, so that
/// becomes his master name if he has none.
void KeepEntriesOf(SpeakerEntry& speaker, const std::string& old_name);

/// Replaces master names in an entry's commands by the names that the transcript shows: "{S:Q}"
/// becomes "{S:MR. SMITH}".
void ReplaceSpeakerLabels(const CEngDoc& document, std::string& text);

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
