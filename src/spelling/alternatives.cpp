#include "spelling/alternatives.h"

#include "core/net/http.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "spelling/speller.h"
#include "spelling/word_lists.h"

namespace quorvex {
namespace {

bool HasScheme(std::string_view site) { return site.find("://") != site.npos; }

std::string Address(std::string_view site, std::string_view query, std::u16string_view text) {
  return (HasScheme(site) ? "" : "https://") + std::string(site) + std::string(query) +
         EscapeUrl(WideToUtf8(text));
}

/// Replaces codes such as "&#233;" by their characters.
std::u16string DecodeCharacterCodes(std::u16string word) {
  for (std::size_t at = 0; (at = word.find(u"&#", at)) != word.npos;) {
    const std::size_t end = word.find(u';', at);
    if (end == word.npos) {
      word.erase(at, 2);
      continue;
    }
    const auto letter = static_cast<char16_t>(WStringToInt(word.substr(at + 2, end - at - 2)));
    word.replace(at, end + 1 - at, 1, letter);
    ++at;
  }
  return word;
}

}  // namespace

std::vector<std::string> SuggestSpellings(std::string_view word) {
  if (word.empty()) return {};
  const bool has_capital = ToUpperChar(word.front()) == word.front();
  const bool is_in_capitals = ToUpperCase(word) == word;
  OrderedWords spellings;
  for (std::string& spelling : GetSpeller().Suggest(word)) {
    if (spelling.empty()) continue;
    if (has_capital) spelling.front() = ToUpperChar(spelling.front());
    spellings.Add(is_in_capitals ? ToUpperCase(spelling) : spelling);
  }
  return {spellings.begin(), spellings.end()};
}

std::string WebSearchAddress(std::string_view site, std::u16string_view text) {
  return Address(site, "/search?q=", text.substr(0, text.find_first_of(u"\r\n\t")));
}

std::string WebDefinitionAddress(std::string_view site, std::u16string_view word) {
  const bool is_whole = HasScheme(site) || site.starts_with("www.");
  return Address((is_whole ? "" : "www.") + std::string(site), "/search?q=define:", word);
}

std::string WebSuggestionsAddress(std::string_view site, std::u16string_view word) {
  return Address(site, "/complete/search?output=toolbar&q=", ToLowerW(word));
}

std::vector<std::string> ReadWebSuggestions(std::string_view reply) {
  constexpr std::string_view kStart = "<suggestion data=\"";
  OrderedWords words;
  for (std::size_t start; (start = reply.find(kStart)) != reply.npos;) {
    reply.remove_prefix(start + kStart.size());
    std::u16string word =
        DecodeCharacterCodes(Utf8ToWide(reply.substr(0, reply.find_first_of("\" "))));
    // An answer from the web may only offer words. Braces and other signs would be commands when
    // the suggestion is put into a transcript or dictionary.
    std::erase_if(word, [](char16_t c) { return !IsWordChar(c) || c < u' '; });
    if (!word.empty()) words.Add(WStringToStdString(word));
  }
  return {words.begin(), words.end()};
}

}  // namespace quorvex
