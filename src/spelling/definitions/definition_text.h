#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// All texts made here have lines that end in CR LF.

/// A record of a definitions file as text for the user: the headword, then its definition with the
/// codes replaced.
std::string FormatDefinitionEntry(std::string_view record);

/// Whether only the grammatical classes of a word are shown, as in French and Italian, for which
/// there are no definitions.
bool ShowsClassesOnly(int language);
std::string DescribeWordClass(int word_class, int language);

/// Writes the bits of a word class as their numbers, the highest first, which is how the user edits
/// them: 0x82 is "71".
std::string ClassToDigits(int word_class);
int DigitsToClass(std::string_view digits);
/// Changes the class of a word in the grammar data. False when they lack the word.
bool SetWordClass(std::string& grammar_data, std::string_view word, int word_class);

}  // namespace quorvex
