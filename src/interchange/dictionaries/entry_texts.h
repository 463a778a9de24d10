#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// The text of a dictionary entry as other systems spell it. Ours has its commands in braces.

/// Paragraph styles come back as "{PGH3}": what they mean stands in the file's style sheet.
std::string CreEntryTextToInternal(std::string_view text, std::string& ai_data);
std::string InternalEntryTextToCre(std::string_view text);

/// From the spelling of version 8, with "+" between the parts: "QUESTION+Did you".
void TextDixEntryToInternal(std::string& text, bool is_dos_text);

}  // namespace quorvex
