#pragma once

#include <string_view>

namespace quorvex {

class CUserSet;

// Punctuation that the user accepts, and words that may stand twice, in whatever letter case.

bool IsSpellingException(const CUserSet& user, std::string_view text);
void AddSpellingException(CUserSet& user, std::string_view text);

}  // namespace quorvex
