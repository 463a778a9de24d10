#include "settings/rules/spelling_exceptions.h"

#include <algorithm>

#include "core/text/chars.h"
#include "settings/user_set.h"

namespace quorvex {

bool IsSpellingException(const CUserSet& user, std::string_view text) {
  // A line is also compared whole, since an "=" may be part of the punctuation.
  const StringList& lines = user.List(SettingsList::kSpellAux);
  const std::string sought = ToUpperCase(text);
  return !sought.empty() && std::ranges::any_of(lines, [&](const std::string& line) {
    return line == sought || LineKey(line) == sought;
  });
}

void AddSpellingException(CUserSet& user, std::string_view text) {
  if (text.empty() || IsSpellingException(user, text)) return;
  StringList& lines = user.List(SettingsList::kSpellAux);
  lines.push_back(ToUpperCase(text));
  SortSettingsLines(lines);
}

}  // namespace quorvex
