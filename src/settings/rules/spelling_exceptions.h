#pragma once

#include <string_view>

namespace quorvex {

class CUserSet;

// Whether the user accepts this punctuation, or this word standing twice in a row. The letter case
// doesn't count.

bool IsSpellingException(const CUserSet& user, std::string_view text);
void AddSpellingException(CUserSet& user, std::string_view text);

}  // namespace quorvex
