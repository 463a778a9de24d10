#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// File names are UTF-8 or, from old media, any bytes; settings and transcripts keep them as text in
// the code page. What the code page lacks is written "%u" and four digits, so that every file is
// found again.

std::string TextFromName(std::string_view file_name);
std::string NameFromText(std::string_view text);

/// The same escapes in a text that is no single name: a "\" stays what it is.
std::string EscapedText(std::u16string_view text);

}  // namespace quorvex
