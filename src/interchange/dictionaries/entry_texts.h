#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// The text of a dictionary entry as other systems spell it. Ours has its commands in braces.

/// As it stands in a dictionary of ours.
std::string CreEntryTextToInternal(std::string_view text, std::string& ai_data);
/// For other programs to show; where their words say less than our text, that comes along whole.
std::string InternalEntryTextToCre(std::string_view text);
/// Characters that stand for nothing but themselves, line ends too.
std::string EscapeForCre(std::string_view text);

/// From the spelling of version 8, with "+" between the parts: "QUESTION+Did you".
void TextDixEntryToInternal(std::string& text, bool is_dos_text);

}  // namespace quorvex
