#pragma once

#include <string_view>

#include "settings/rules/rule_lists.h"

namespace quorvex {

// The user's shortcuts for affixes that are attached by hand. Each line is a letter, ":" and the
// affix.

std::string_view ShortcutOfLine(std::string_view line);
std::string_view AffixOfLine(std::string_view line);

/// Changes the line of a shortcut, or adds one. Nothing happens when the shortcut or the affix is
/// empty.
void SetAffixShortcut(StringList& lines, std::string_view shortcut, std::string_view affix);
void RemoveAffixShortcut(StringList& lines, std::string_view shortcut);

}  // namespace quorvex
