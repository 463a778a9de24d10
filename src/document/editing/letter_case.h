#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

enum class CaseChange { kUpper = 0, kLower = 1, kOther = 2 };

/// An apostrophe leaves the capital to the letter after it.
void CapitalizeChar(CDocHandle& at);
void LowercaseChar(CDocHandle& at);
void ChangeCharCase(CDocHandle& at, CaseChange change);
/// Puts another character in the place of the one at the position.
void SetChar(CDocHandle& at, char16_t character);

/// A paragraph's text begins here, or two blanks behind a closing mark come before.
bool IsSentenceStart(const CDocHandle& at);
void CapitalizeSentenceStart(CDocHandle& at);
/// Leaves "I", "Mr", names and words in capitals as they are.
void LowercaseWordStart(CDocHandle& at);

}  // namespace quorvex
