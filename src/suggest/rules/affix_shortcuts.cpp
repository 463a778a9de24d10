#include "suggest/rules/affix_shortcuts.h"

#include <algorithm>

namespace quorvex {
namespace {

StringList::iterator Find(StringList& lines, std::string_view shortcut) {
  return std::ranges::find(lines, shortcut, ShortcutOfLine);
}

}  // namespace

std::string_view ShortcutOfLine(std::string_view line) { return line.substr(0, 1); }

std::string_view AffixOfLine(std::string_view line) {
  return line.substr(std::min<std::size_t>(2, line.size()));
}

void SetAffixShortcut(StringList& lines, std::string_view shortcut, std::string_view affix) {
  if (shortcut.empty() || affix.empty()) return;
  auto line = Find(lines, shortcut);
  if (line == lines.end()) line = lines.emplace(line);
  *line = std::string(shortcut) + ':' + std::string(affix);
}

void RemoveAffixShortcut(StringList& lines, std::string_view shortcut) {
  if (const auto line = Find(lines, shortcut); line != lines.end()) lines.erase(line);
}

}  // namespace quorvex
