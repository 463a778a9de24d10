#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// The speller's suggestions, with capitals where the word has them.
std::vector<std::string> SuggestSpellings(std::string_view word);

// A web site for spelling suggestions is given by its host, which is reached by https, or by an
// address that names its scheme.

std::string WebSearchAddress(std::string_view site, std::u16string_view text);
std::string WebDefinitionAddress(std::string_view site, std::u16string_view word);
std::string WebSuggestionsAddress(std::string_view site, std::u16string_view word);

/// Reads the first word of each suggestion in a site's answer. No word comes twice.
std::vector<std::string> ReadWebSuggestions(std::string_view reply);

}  // namespace quorvex
