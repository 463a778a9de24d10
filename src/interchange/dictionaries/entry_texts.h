#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// The text of a dictionary entry as other systems spell it. Ours has its commands in braces.

/// Makes our text of RTF/CRE that this program has written. `ai_data` gets what a conflict has
/// learned.
std::string CreEntryTextToInternal(std::string_view text, std::string& ai_data);
/// Makes RTF/CRE that other programs can show. Where that says less than our text, a group that
/// only we read holds the text whole.
std::string InternalEntryTextToCre(std::string_view text);
/// Makes the text of a Stentura writer's own dictionary, which has bytes for a few of our commands
/// and leaves out the others.
std::string InternalEntryTextToStentura(std::string_view text);
/// Escapes all that RTF would take for a code, line ends too, so that the text shows as it stands.
std::string EscapeForCre(std::string_view text);

/// Makes our text of the spelling of version 8, with "+" between the parts: "QUESTION+Did you".
void TextDixEntryToInternal(std::string& text, bool is_dos_text);

}  // namespace quorvex
