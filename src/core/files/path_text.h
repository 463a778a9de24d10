#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// Convert between a file's name and its text in the code page, which settings and transcripts
// store. A name is UTF-8 or, from old media, any bytes. A character that the code page lacks is
// written as "%u" and four hexadecimal digits, so that every file is found again.

std::string TextFromName(std::string_view file_name);
std::string NameFromText(std::string_view text);

/// A text in the code page with the same escapes. Since it may be a whole path, a "\" stays as it
/// is.
std::string EscapedText(std::u16string_view text);

}  // namespace quorvex
