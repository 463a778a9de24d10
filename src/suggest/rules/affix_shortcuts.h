#pragma once

#include <string_view>

#include "settings/rules/rule_lists.h"

namespace quorvex {

// The affixes that the user attaches by hand: lines of a shortcut letter, ":" and the affix.

std::string_view ShortcutOfLine(std::string_view line);
std::string_view AffixOfLine(std::string_view line);

/// Changes the shortcut's line or adds one. Nothing happens unless both are given.
void SetAffixShortcut(StringList& lines, std::string_view shortcut, std::string_view affix);
void RemoveAffixShortcut(StringList& lines, std::string_view shortcut);

}  // namespace quorvex
