#pragma once

#include <string_view>

#include "document/model/doc_handle.h"

namespace quorvex {

/// Whether a period behind the word belongs to it: "Inc", "p.m".
bool IsAbbreviated(std::u16string_view word);

/// Whether the character at an index is a period that belongs to its word, as in "Inc." and "p.m.".
bool IsOfAbbreviation(const CodedText& text, int index);

/// Whether the character at an index is a period within a word: both of "J.D.", and that of "Mr.".
/// The one with which a sentence ends belongs to no word.
bool IsPeriodInWord(const CodedText& text, int index);

/// Whether the character before the position is a period of an abbreviation. It stays when another
/// mark comes there.
bool FollowsAbbreviation(const CDocHandle& at);

/// The place of the last letter or mark before an index that belongs to the sentence itself:
/// closing quotation marks and brackets behind it are passed. -1 when there is none.
int FindEndOfSentence(const CodedText& text, int index);

/// Whether the sentence before the position has its end, so that `mark` would be a second one.
/// Without words there is none to end.
bool HasEndOfSentence(const CDocHandle& at, char16_t mark);

/// A text that is to stand before the position, without a period at its end if one stands there.
std::u16string_view WithoutSecondPeriod(std::u16string_view text, const CDocHandle& at);

}  // namespace quorvex
