#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// Lines end in CR LF.

/// A record of a definitions file as it is read: the headword, then its text without the codes.
std::string FormatDefinitionEntry(std::string_view record);

/// Whether a language shows the classes of a word, as French and Italian do, which have no
/// definitions.
bool ShowsClassesOnly(int language);
std::string DescribeWordClass(int word_class, int language);

/// The bits of a class as digits, the highest first, as the user edits them.
std::string ClassToDigits(int word_class);
int DigitsToClass(std::string_view digits);
/// False when the grammar data lack the word.
bool SetWordClass(std::string& grammar_data, std::string_view word, int word_class);

}  // namespace quorvex
