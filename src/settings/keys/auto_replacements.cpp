#include "settings/keys/auto_replacements.h"

#include <algorithm>

#include "core/text/code_page.h"
#include "settings/keys/macro_names.h"

namespace quorvex {
namespace {

std::optional<std::u16string> Replace(std::u16string_view word, std::u16string_view pattern,
                                      const std::u16string& replacement) {
  if (word == pattern) return replacement;
  // The "*" has to stand for at least one character.
  if (word.size() < pattern.size()) return std::nullopt;
  const std::size_t fixed = pattern.size() - 1;
  if (pattern.front() == u'*' && word.ends_with(pattern.substr(1))) {
    return std::u16string(word.substr(0, word.size() - fixed)) + replacement;
  }
  if (pattern.back() == u'*' && word.starts_with(pattern.substr(0, fixed))) {
    return replacement + std::u16string(word.substr(fixed));
  }
  return std::nullopt;
}

}  // namespace

std::optional<AutoReplacement> FindAutoReplacement(const StringList& lines,
                                                   std::u16string_view word) {
  for (const std::string_view line : lines) {
    const std::size_t equals = line.find('=');
    if (equals == 0 || equals == std::string_view::npos) continue;
    const std::string_view value = line.substr(equals + 1);
    const std::size_t macros = std::min(value.find(kMacroReference), value.size());
    if (auto replaced = Replace(word, StdStringToWString(line.substr(0, equals)),
                                StdStringToWString(value.substr(0, macros)))) {
      return AutoReplacement{std::move(*replaced), std::string(value.substr(macros))};
    }
  }
  return std::nullopt;
}

}  // namespace quorvex
