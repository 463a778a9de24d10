#pragma once

#include <string>
#include <string_view>

#include "document/eng_doc.h"

namespace quorvex {

/// Puts one name in the place of another in a label, in capitals and as by-lines write it. Only
/// whole names count: MR. LEE is neither MR. LEEDS nor MR. LEE JONES.
std::u16string RenameInLabel(std::u16string_view label, std::u16string_view old_name,
                             std::u16string_view new_name);
/// The speaker whom a by-line names, as the transcript shows him now; empty if there is none. The
/// longest name counts: "MR. SMITHERS" holds "MR. SMITH".
std::string FindSpeakerInByLine(const CEngDoc& document, std::u16string_view by_line);
/// The same for somebody whom the list of speakers lacks: he was named by hand, or has been renamed
/// since. The by-line tells him by its form.
std::string FindUnlistedInByLine(const CEngDoc& document, std::u16string_view by_line);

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
