#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

enum class CaseChange { kUpper = 0, kLower = 1, kOther = 2 };

/// Makes the letter at the position a capital. If there is an apostrophe, the letter behind it
/// becomes one.
void CapitalizeChar(CDocHandle& at);
void LowercaseChar(CDocHandle& at);
void ChangeCharCase(CDocHandle& at, CaseChange change);
/// Replaces the character at the position.
void SetChar(CDocHandle& at, char16_t character);

/// Whether a sentence begins here: with the paragraph's text, or behind a closing mark and two
/// blanks.
bool IsSentenceStart(const CDocHandle& at);
void CapitalizeSentenceStart(CDocHandle& at);
/// Joins a word to the text before it: with the right number of blanks between them, and with a
/// capital where it begins a sentence. The position is behind the seam.
void JoinWords(CDocHandle at);
/// Makes the first letter of a word small. "I", "Mr", names and words in capitals stay as they are.
void LowercaseWordStart(CDocHandle& at);
/// Whether the entry of the word at the position has its capital.
bool IsWrittenAsName(const CDocHandle& at);

}  // namespace quorvex
