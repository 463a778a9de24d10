#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// Capitals

/// Whether the word keeps its small letter in titles, as "of" and "the" do.
bool IsNonCapWord(std::string_view word);

/// Gives each word a capital as in titles, and the text's first letter in any case.
std::string CapitalizeWords(std::string_view text);
std::u16string CapitalizeWords(std::u16string_view text);

/// Turns "MR. JONES" into "Mr. Jones": each letter behind a capital becomes a small one.
std::string CapitalizeWordStarts(std::string_view text);
std::u16string CapitalizeWordStarts(std::u16string_view text);

/// The name without a "BY" in front, if the by-line's pattern writes "BY" itself. Transcripts of
/// other systems name examiners "BY MR. SMITH".
std::string_view NameForByLine(std::string_view pattern, std::string_view name);
std::u16string_view NameForByLine(std::u16string_view pattern, std::u16string_view name);

/// Whether a word has a capital of its own, as a name has, and not just because it begins a
/// sentence.
bool KeepsCapitalization(std::string_view word);

// Spelling

/// The word without a possessive ending: "Smith" for "Smith's", "Jones" for "Jones'".
std::string_view WithoutPossessive(std::string_view word);
/// Whether a word is spelled correctly. Apostrophes at its ends and a possessive "'s" don't count.
/// Words with digits are accepted; without `accept_digits` only numbers are.
bool SpellCheckWord(std::string_view word, bool accept_digits = true);

/// The singular of a plural that the speller knows; any other word comes back as it is.
std::string GetSingular(std::string_view word);

/// Whether the text between two words is punctuation as it may stand in a transcript.
bool IsAcceptedPunctuation(std::string_view separator, bool at_paragraph_end);

}  // namespace quorvex
