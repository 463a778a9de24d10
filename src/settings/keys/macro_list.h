#pragma once

#include <filesystem>
#include <vector>

#include "core/result.h"
#include "settings/keys/key_tables.h"

namespace quorvex {

struct KeyboardSettings;

/// Appends the macro with the lowest command that is free. False when none is.
bool AddWithNewCommand(std::vector<CMacro>& macros, CMacro macro);

/// Removes the macros at these places and the keys that play them. The keys must go, since the next
/// new macro gets the same command id.
void DeleteMacros(KeyboardSettings& keyboard, std::vector<std::size_t> places);

/// Adds another user's macros and shortcuts. Where both have a macro of the same name, or a
/// shortcut with the same keys, the other user's replaces ours.
void MergeKeyboard(const KeyboardSettings& other, KeyboardSettings& keyboard);

/// Sorts by name, whatever the letter case.
void SortMacros(std::vector<CMacro>& macros);

/// Writes the macros into a portable file, one on each line.
Result ExportMacros(const std::vector<CMacro>& macros, const std::filesystem::path& file);
/// Adds the macros of a portable file. When a name is taken, the user says whether that macro gets
/// the new keystrokes or both stay.
Result ImportMacros(const std::filesystem::path& file, std::vector<CMacro>& macros);

}  // namespace quorvex
