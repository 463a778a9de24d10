#pragma once

#include <map>
#include <string>
#include <string_view>

#include "core/text/code_page.h"
#include "document/eng_doc.h"

namespace quorvex {

/// Puts one name in the place of another in a label, in capitals and as by-lines write it. Only
/// whole names count: MR. LEE is neither MR. LEEDS nor MR. LEE JONES. The old one may be in the
/// form that the list of speakers has.
std::u16string RenameInLabel(std::u16string_view label, std::u16string_view old_name,
                             std::u16string_view new_name);
/// The same for speakers among whom others may have names that begin with this one: MR. LEE is
/// neither MR. LEE, JR. nor MR. LEE (KENT) if the list has these, too.
std::u16string RenameInLabel(const TranscriptHeader& header, std::u16string_view label,
                             std::u16string_view old_name, std::u16string_view new_name);
/// The speaker whom a by-line names, as the transcript shows him now; empty if there is none. The
/// longest name counts: "MR. SMITHERS" holds "MR. SMITH".
std::string FindSpeakerInByLine(const CEngDoc& document, std::u16string_view by_line);
/// The same for somebody whom the list of speakers lacks: he was named by hand, or has been renamed
/// since. The by-line tells him by its form.
std::string FindUnlistedInByLine(const CEngDoc& document, std::u16string_view by_line);

/// Names with letters that the code page lacks, by the form that lists and entries have of them.
/// Labels and by-lines tell them; a form that several names share stands for none.
using Spellings = std::map<std::u16string, std::u16string>;
Spellings ReadSpellings(const TranscriptHeader& header, const CUserSet& user);

/// A label such as "BY MR. SMITH:", or a name from the list of speakers, with the letters that
/// names have in labels: entries and the list are in the code page and have a "?" for others.
std::u16string WithNamesOfLabels(const CEngDoc& document, std::u16string text);
inline std::u16string WithNamesOfLabels(const CEngDoc& document, std::string_view text) {
  return WithNamesOfLabels(document, StdStringToWString(text));
}
/// Adds a label for a name with letters that the code page lacks, so that its spelling is known.
void KeepNameForLabels(CEngDoc& document, const std::u16string& name);

/// The group of the first speaker whose name occurs in the text, in whatever letter case; else 0.
int FindSpeakerGroupInText(const CEngDoc& document, std::u16string_view text);
/// The group of the first speaker with exactly this name; 0 if there is none.
int GetSpeakerGroup(const CEngDoc& document, std::u16string_view name);

}  // namespace quorvex
