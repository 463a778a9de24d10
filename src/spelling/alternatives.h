#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// The speller's suggestions, with capitals where the word has them.
std::vector<std::string> SuggestSpellings(std::string_view word);

// A site is a host, reached by https, or an address with a scheme of its own.

std::string WebSearchAddress(std::string_view site, std::u16string_view text);
std::string WebDefinitionAddress(std::string_view site, std::u16string_view word);
std::string WebSuggestionsAddress(std::string_view site, std::u16string_view word);

/// The first word of each suggestion in a site's answer, each once.
std::vector<std::string> ReadWebSuggestions(std::string_view reply);

}  // namespace quorvex
