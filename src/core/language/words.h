#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// Capitals

/// Whether titles leave the word in lower case: "of", "the".
bool IsNonCapWord(std::string_view word);

/// A capital for the first letter and for each word, as in titles.
std::string CapitalizeWords(std::string_view text);
std::u16string CapitalizeWords(std::u16string_view text);

/// "MR. JONES" becomes "Mr. Jones": a letter behind a capital is a small one.
std::string CapitalizeWordStarts(std::string_view text);
std::u16string CapitalizeWordStarts(std::u16string_view text);

/// The name as a by-line's pattern takes it. Other systems have examiners as "BY MR. SMITH", and
/// the pattern says "BY" already.
std::string_view NameForByLine(std::string_view pattern, std::string_view name);
std::u16string_view NameForByLine(std::u16string_view pattern, std::u16string_view name);

/// Whether a word has its capital for its own sake, not for its place in the sentence.
bool KeepsCapitalization(std::string_view word);

// Spelling

/// "Smith's" and "Jones'" without their ends.
std::string_view WithoutPossessive(std::string_view word);
/// Words with digits pass; without `accept_digits` only numbers do. Apostrophes at the ends and a
/// possessive "'s" don't count.
bool SpellCheckWord(std::string_view word, bool accept_digits = true);

/// The singular of a plural that the speller knows; any other word comes back as it is.
std::string GetSingular(std::string_view word);

/// Whether what stands between two words is punctuation as a transcript has it.
bool IsAcceptedPunctuation(std::string_view separator, bool at_paragraph_end);

}  // namespace quorvex
