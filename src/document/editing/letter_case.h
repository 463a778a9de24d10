#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

enum class CaseChange { kUpper = 0, kLower = 1, kOther = 2 };

/// Makes the letter a capital. An apostrophe leaves that to the letter after it.
void CapitalizeChar(CDocHandle& at);
void LowercaseChar(CDocHandle& at);
void ChangeCharCase(CDocHandle& at, CaseChange change);
/// Puts another character in the place of the one at the position.
void SetChar(CDocHandle& at, char16_t character);

/// Whether a sentence begins here: with the paragraph's text, or behind a closing mark and two
/// blanks.
bool IsSentenceStart(const CDocHandle& at);
void CapitalizeSentenceStart(CDocHandle& at);
/// Leaves "I", "Mr", names and words in capitals as they are.
void LowercaseWordStart(CDocHandle& at);

}  // namespace quorvex
