#pragma once

#include <string>
#include <string_view>

#include "document/eng_doc.h"

namespace quorvex {

/// Registers a speaker, or gives a known one another name. Without a master name the speaker is
/// looked for by the name that the transcript shows.
void UpdateSpeaker(CEngDoc& document, std::u16string_view master, std::u16string_view current);

/// Puts the names that the transcript shows into commands of an entry: "{S:Q}" becomes
/// "{S:MR. SMITH}".
void ReplaceSpeakerLabels(const CEngDoc& document, std::string& text);

/// A name of the transcript's list as its labels have it: the list lacks letters that the code page
/// lacks. Where that leaves a doubt who is meant, it stays as it is.
std::u16string NameInLabels(const CEngDoc& document, const std::string& name);
/// The same for a label that names speakers: "BY MR. SMITH:".
std::u16string WithNamesOfLabels(const CEngDoc& document, std::string_view label);
/// Has a label ready for a name with such letters.
void KeepNameForLabels(CEngDoc& document, const std::u16string& name);

/// The group of the first speaker whose name occurs in the text, in whatever letter case; else 0.
int FindSpeakerGroupInText(const CEngDoc& document, std::u16string_view text);
/// The group of the first speaker who has exactly this name; else 0.
int GetSpeakerGroup(const CEngDoc& document, std::u16string_view name);

}  // namespace quorvex
