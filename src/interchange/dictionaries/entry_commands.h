#pragma once

#include <string_view>

namespace quorvex {

// The commands in an entry's text, for exports that must tell their words from what they do.

/// Takes the command with which the text begins behind its opening brace, and its closing brace. A
/// brace behind "_" is one of its letters.
std::string_view TakeCommand(std::string_view& text);

/// Whether it consists of marks: "{.}", "{, \"}".
bool IsMarkCommand(std::string_view command);

/// Whether braces hold words, to be joined to others or to be kept as they are: "{^ing}", "{2}".
bool HoldsWords(std::string_view command);

}  // namespace quorvex
